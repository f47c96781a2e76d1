/*
 * Moves a camera by tweens, drags, touches and the wheel and checks its zoom, its offsets and the
 * position of the pivot. The camera is a child of this pivot, which it uses as its rotation point,
 * and the pivot hangs below a world node that can be hidden as a whole. Zoom values are negative:
 * -50 is nearest, -120 farthest, and each test starts at -90. Constraints are off until a test
 * needs them.
 */
#include "view/fx/UniversalCamera3D.h"

#include "engine/EngineFixture.h"
#include "engine/TextFolder.h"
#include "engine/input/Input.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {
namespace {

class UniversalCameraTest : public EngineFixture {
protected:
    UniversalCameraTest() {
        folder->files["World.yaml"] = R"(
TweenPosition:
children:
  - name: Camera
    Transform: {Position: [0, 0, -90]}
    Camera: {FieldOfView: 30}
    UniversalCamera3D: {RotationPoint: .., MinZoom: -50, MaxZoom: -120, EnableConstraint: false}
    UUITweenCameraZoom:
)";
        BuiltIn::SetFolder(folder);
        world = SceneNode::Create("World");
        pivot = BuiltIn::Load<SceneNode>("World")->CloneStarted(world, [](const Link<SceneNode>&) {});
        camera = pivot->GetBelow<UniversalCamera3D>();
        // Gives the new nodes one frame before a test uses the camera.
        Frame();
    }
    ~UniversalCameraTest() override { BuiltIn::SetFolder(nullptr); }

    const Ref<TextFolder> folder = New<TextFolder>();
    Link<SceneNode> world, pivot;
    Link<UniversalCamera3D> camera;
};

TEST_F(UniversalCameraTest, ArrivesAlsoWhenItIsHiddenOnItsWay) {
    int arrived = 0, passed = 0;
    camera->MoveCameraWithTweener({40, 0, 40}, [&] { ++passed; }, false, 0);
    Frame();
    // Starts while the first movement is still on its way. The first is over with this, and its
    // callback must still come.
    camera->MoveCameraWithTweener({20, 0, 10}, [&] { ++arrived; }, true, -70);
    Frame();
    EXPECT_EQ(arrived, 0);
    // Hiding ends the movement without another frame: the callback has run and the zoom is at its
    // target when this returns.
    world->SetActive(false);
    EXPECT_EQ(arrived, 1);
    EXPECT_EQ(camera->Zoom(), -70);
    EXPECT_EQ(passed, 1);  // the first movement has also called its callback
    // The camera is hidden, so it arrives at once.
    camera->MoveCameraWithTweener({20, 0, 10}, [&] { ++passed; }, false, 0);
    EXPECT_EQ(passed, 2);
    camera->MoveCameraWithTweener({20, 0, 10}, [&] { ++passed; }, true, -80);
    EXPECT_EQ(passed, 3);
    EXPECT_EQ(camera->Zoom(), -80);
    world->SetActive(true);
    Frame();
    EXPECT_EQ(pivot->Transform()->Position(), Vector3(20, 0, 10));
    camera->SetPosition({5, 0, 5});  // The camera can be moved again.
    EXPECT_EQ(pivot->Transform()->Position(), Vector3(5, 0, 5));
    // Showing the camera and moving it again must not repeat the callback.
    EXPECT_EQ(arrived, 1);
}

TEST_F(UniversalCameraTest, TheSecondButtonTurns) {
    camera->RotationX = true;
    camera->ClampX = false;
    // The button is also reported to Input, not just named in the event, so that both agree on
    // what is held down.
    Input::ReportTouch(Input::SecondButton, TouchPhase::Began, {100, 100});
    Frame();
    PointerEvent event;
    event.id = Input::SecondButton;
    event.delta = {20, 0};
    camera->OnDrag(event);
    EXPECT_NE(camera->TurnOffset(), Vector3());
    EXPECT_EQ(camera->DragOffset(), Vector3());
    // Input is shared by all tests, so a button left down would reach the next one.
    Input::Clear();
}

TEST_F(UniversalCameraTest, SpringsBackOnceTheLastFingerIsLifted) {
    camera->EnableConstraint = true;
    // Both ends of the zoom get the same limits, so the result doesn't depend on the zoom.
    camera->ZoomInConstraint->Right = camera->ZoomOutConstraint->Right = 100;
    camera->ZoomInConstraint->Bottom = camera->ZoomOutConstraint->Bottom = 100;
    const auto tell = [](int32_t id, TouchPhase phase) { Input::ReportTouch(id, phase, {100.0f + 50 * id, 100}); };
    PointerEvent first, second;
    second.id = 1;
    tell(0, TouchPhase::Began);
    tell(1, TouchPhase::Began);
    Frame();
    camera->OnPointerDown(first);
    camera->SetPosition({0, 0, 50});
    tell(1, TouchPhase::Ended);
    Frame();
    // The second finger is up, but the first still holds the camera, so nothing may spring back
    // yet.
    camera->OnPointerUp(second);
    camera->OnEndDrag(second);
    Frame();
    EXPECT_EQ(camera->DragOffset().x, 0);
    tell(0, TouchPhase::Ended);
    Frame();
    camera->OnPointerUp(first);
    Frame();
    // Only now, with no finger left, does the camera begin to move back.
    EXPECT_GT(camera->DragOffset().x, 0);
    Input::Clear();
}

TEST_F(UniversalCameraTest, AWheelTurnedForwardBringsNearer) {
    PointerEvent event;
    event.wheel = {0, 1};
    camera->OnScroll(event);
    // One step forward goes from -90 to -83, so a step is worth 7 here.
    EXPECT_FLOAT_EQ(camera->Zoom(), -83);
    event.wheel = {0, -20};
    camera->OnScroll(event);
    // 20 steps back would lead far past the limit, so the zoom stops at MaxZoom.
    EXPECT_FLOAT_EQ(camera->Zoom(), -120);
}

}
}
