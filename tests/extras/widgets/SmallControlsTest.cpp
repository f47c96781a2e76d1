/*
 * Tests small controls and camera helpers, each on a page or nodes of its own, by playing frames
 * and looking at the state of the components. Time passes only through Run and Frame, so checks
 * that follow a call directly demand an immediate effect, while checks after Run allow an
 * animation. Errors collected on the way are checked once, when the fixture is destroyed.
 */
#include "engine/cameras/Camera.h"
#include "engine/graphics/Renderer.h"
#include "engine/widgets/Image.h"
#include "extras/fx/ArcCamera.h"
#include "extras/fx/CameraTools.h"
#include "extras/widgets/ProgressBars.h"
#include "extras/widgets/TabButtons.h"
#include "view/widgets/WidgetsFixture.h"

namespace vantrel {
namespace {

class ControlsContext : public Context {
    VANTREL_OBJECT(ControlsContext)
    IntProperty Building{7};
    IntProperty Level{1};
    BoolProperty IsReady;
};
VANTREL_TYPE(ControlsContext, Context, FIELD(Building), FIELD(Level), FIELD(IsReady))

class SmallControlsTest : public WidgetsFixture<ControlsContext> {
protected:
    // Runs after the body of each test here, so a test needs no check of its own for collected
    // errors.
    ~SmallControlsTest() override { EXPECT_TRUE(errors.empty()) << errors[0]; }
    void Run(float seconds) {
        // A second is 50 frames, so Run(0.8f) plays 40.
        PlayFrames(seconds * 50);
    }
};

TEST_F(SmallControlsTest, ItemsAreEnabledOneAfterTheOther) {
    const auto page = Show(R"(
  - {name: Rows, DelayedContextListItemComponentActivator: {Like: "../Like:Image", Delay: 1, Type: ForSeconds}}
  - {name: Like, Image: }
)");
    // The list stays empty for longer than the delay. The waiting must therefore count from the
    // arrival of the rows, or both would be enabled too early.
    Run(2);
    Link<Image> rows[2];
    for (auto& row : rows) {
        row = SceneNode::Create("Row", page->FindChild("Rows"))->Add<Image>();
        row->SetEnabled(false);
    }
    std::string enabled;
    for (int time = 0; time < 3; ++time) {
        Run(0.8f);
        for (const auto& row : rows) enabled += row->IsEnabled() ? "+" : "-";
        enabled += " ";
    }
    // The looks are at 0.8, 1.6 and 2.4 seconds. With a delay of one second per row, the first
    // comes on between the first two looks and the second before the last.
    EXPECT_EQ(enabled, "-- +- ++ ");
}

TEST_F(SmallControlsTest, AHiddenBarShowsNoOldValueLater) {
    const auto page = Show(R"(
  - name: Bar
    NativeSpriteProgressBar: {Foreground: New, AdditionForeground: Old, FullSize: [10, 1], ZeroSize: [0, 1]}
    children: [{name: New, SpriteRenderer: {Color: '#202020'}}, {name: Old, SpriteRenderer: }]
)");
    const auto node = page->FindChild("Bar");
    const auto bar = node->Get<NativeSpriteProgressBar>();
    const auto sizes = [&] {
        return std::pair(node->FindChild("New")->Transform()->LocalScale().x,
                         node->FindChild("Old")->Transform()->LocalScale().x);
    };
    // Taken before the first change of value, so that a tint left behind by an interrupted
    // animation would show at the end.
    const auto colour = node->FindChild("New")->Get<SpriteRenderer>()->Color;
    bar->SetValue(0.5f);
    Run(1);
    EXPECT_EQ(sizes(), std::pair(5.0f, 5.0f));
    node->SetActive(false);
    bar->SetValue(0.2f);
    // While the bar is hidden both parts jump at once: 0.2 of the full width 10 is 2.
    EXPECT_EQ(sizes(), std::pair(2.0f, 2.0f));
    node->SetActive(true);
    bar->SetValue(1);
    // On a visible bar only the foreground jumps. The other part keeps its old width until frames
    // are played.
    EXPECT_EQ(sizes(), std::pair(10.0f, 2.0f));
    node->SetActive(false);  // before the second bar has moved
    EXPECT_EQ(sizes(), std::pair(10.0f, 10.0f));
    EXPECT_EQ(node->FindChild("New")->Get<SpriteRenderer>()->Color, colour);
}

TEST_F(SmallControlsTest, CamerasFollowTheBuildingsLevel) {
    const auto page = Show(R"(
  - name: Eye
    Camera: {FieldOfView: 10}
    UUIPreviewCameraStatesBinding:
      Path: Building
      LevelPath: Level
      PreviewCamera: .
      States: [{BuildingId: 7, States: [{Level: 5, FieldOfView: 50}, {Level: 1, FieldOfView: 40}]}]
)");
    const auto eye = page->FindChild("Eye")->Get<Camera>();
    // A level between two states takes the lower one, so 4 gets the view of level 1, and 9 gets
    // that of level 5. Level 0 lies below both and gets 50, which belongs to the state listed
    // first.
    for (const auto& [level, view] : {std::pair(1, 40.0f), {4, 40}, {9, 50}, {0, 50}}) {
        context->Level.Set(level);
        EXPECT_EQ(eye->FieldOfView, view) << level;
    }
}

TEST_F(SmallControlsTest, CamerasOnAnArcSpringBackFromItsEnds) {
    const auto page = Show("  - {name: Eye, Transform: {}, ArcDragCamera: {Size: [10, 10, 20], DragDivideFactor: 10}}");
    const auto eye = page->FindChild("Eye")->Get<ArcDragCamera>();
    const auto place = eye->Node()->Transform();
    EXPECT_NEAR(place->LocalPosition().x, 10, 1e-3f);
    EXPECT_NEAR(place->LocalPosition().z, 0, 1e-3f);
    eye->OnPress(true);
    for (int i = 0; i < 10; ++i) eye->OnDrag(Vector2{-50, 0});
    // The drags pull the camera past the end of its arc. The bounds show that it gives way but is
    // held back, and after the release it has to return a little without going back to the start.
    const float end = place->LocalPosition().z;
    EXPECT_GT(end, 4);
    EXPECT_LT(end, 10);
    Frame();
    EXPECT_NE(place->LocalAngles(), Vector3());
    eye->OnPress(false);
    Run(2);
    EXPECT_LT(place->LocalPosition().z, end);
    EXPECT_GT(place->LocalPosition().z, 3);
}

TEST_F(SmallControlsTest, PreviewsTurnWithinTheirRange) {
    const auto page = Show(R"(
  - name: Preview
    LayoutElement: {PreferredWidth: 400, PreferredHeight: 200}
    Image:
    ComponentHolder: {HeldComponent: "Model:Transform", Tag: PreviewCameraHolder}
    PreviewRotationController: {MinAngle: 0, MaxAngle: 90, RotationRate: 1}
    children: [{name: Model, Transform: {Angles: [0, 45, 0]}}]
)");
    const auto model = page->FindChild("Preview/Model")->Transform();
    Press({270, 250});
    MoveTo({290, 250});
    // At rate 1 a unit of movement is a degree: 45 + 20 = 65.
    EXPECT_NEAR(model->LocalAngles().y, 65, 0.1f);
    MoveTo({350, 250});
    // 60 more would make 125, which is cut to MaxAngle.
    EXPECT_NEAR(model->LocalAngles().y, 90, 0.1f);
    MoveTo({200, 250});
    EXPECT_NEAR(model->LocalAngles().y, 0, 0.1f);
    Release();
}

TEST_F(SmallControlsTest, WhatLiesBehindIsABackground) {
    const auto page = Show("  - {name: Back, RawImage: {}}");
    const auto front = SceneNode::Create("Front")->Add<Camera>();
    front->Depth = 10;
    const auto behind = SceneNode::Create("Behind")->Add<Camera>();
    behind->Background = {1, 0, 0, 1};
    canvas->SetWorldCamera(front);
    const auto back = page->FindChild("Back");
    // Added only when both cameras exist and the canvas knows which of them is in front.
    back->Add<BackgroundScreenShot>();
    Frame();
    const auto shown = back->Get<RawImage>()->Texture();
    ASSERT_TRUE(shown);
    EXPECT_EQ(shown->At(0, 0), Color32(255, 0, 0));
    // The camera in front must not be redirected into the texture, and the one behind must be
    // given back when the node is hidden.
    EXPECT_FALSE(front->Target);
    back->SetActive(false);
    EXPECT_FALSE(behind->Target);
}

TEST_F(SmallControlsTest, ImagesRunThroughOthers) {
    const auto page = Show(R"(
  - name: Row
    UUIInventoryItemProgressBinding: {Path: IsReady, DynamicSprite: "../Runner:UUIImage", Duration: 0.5}
    children: [{name: A, UUIImage: {}}, {name: B, UUIImage: {}}, {name: C, UUIImage: {}}]
  - {name: Runner, UUIImage: {}}
)");
    const auto runner = SceneNode::Find("Runner");
    std::string way;
    const auto look = [&] {
        // Each look comes 0.52 seconds after the last, just over the duration of 0.5, so it finds
        // the runner one image further. The first four give ABCA. Once IsReady is set the way is
        // reversed, and the next four give CBAC.
        for (int i = 0; i < 4; ++i) {
            Run(0.52f);
            way += runner->Parent()->Name().View();
        }
    };
    look();
    context->IsReady.Set(true);
    look();
    EXPECT_EQ(way, "ABCACBAC");
}

TEST_F(SmallControlsTest, ScrollingDoesntTapTheButtonUnderTheFinger) {
    const auto page = Show(R"(
  - name: Window
    size: [1000, 500]
    ScrollView: {Content: Content, Horizontal: false}
    children:
      - name: Content
        size: [1000, 500]
        VerticalLayoutGroup: {ExpandsHeight: false}
        children:
          - {name: Toggle, size: [200, 200], Image: , UUIToggleButton: }
)");
    const auto toggle = page->FindChild("Window/Content/Toggle")->Get<UUIToggleButton>();
    // Gives the press a visible sign, which the test reads through OverrideSprite.
    toggle->SpriteState->PressedSprite = BuiltIn::Load<Sprite>("Surfaces/Card");
    const auto image = toggle->Node()->Get<Image>();
    Press(PlaceOf(toggle->Node()));
    EXPECT_TRUE(image->OverrideSprite());
    // The small vertical move turns the press into scrolling, which must end the pressed look and
    // keep the release from counting as a tap.
    MoveTo(PlaceOf(toggle->Node()) + Vector2{0, 15});
    Release();
    EXPECT_FALSE(toggle->IsSelected());
    EXPECT_FALSE(image->OverrideSprite());
    TapOn(toggle->Node());
    EXPECT_TRUE(toggle->IsSelected());
}

}
}
