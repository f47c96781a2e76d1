/*
 * Records the names of frame steps, component hooks and routine waits in one string and compares
 * it with the expected order. Frames are played through the fixture's stepped clock, so the times
 * and the number of physics steps are exact. Reading the string through Heard also empties it, so
 * each expectation covers only what happened since the last one.
 */
#include "base/Register.h"
#include "engine/EngineFixture.h"
#include "engine/FrameStep.h"
#include "engine/nodes/SceneNode.h"
#include "engine/nodes/Waits.h"

namespace vantrel {
namespace {

std::string heard;

void Hear(const char* what) { heard += std::string(what) + ' '; }

// Each registered step only writes its name, which shows where it falls between the hooks of the
// components.
VANTREL_FRAME_STEP(PointerEvents, [] { Hear("pointer"); })
VANTREL_FRAME_STEP(Animations, [] { Hear("animations"); })
VANTREL_FRAME_STEP(Layout, [] { Hear("layout"); })
VANTREL_FRAME_STEP(Meshes, [] { Hear("meshes"); })
VANTREL_FRAME_STEP(Cameras, [] { Hear("cameras"); })

class Part : public Component {
public:
    Routine Wait() {
        co_yield nullptr;
        Hear("routine");
        co_yield New<WaitForFrameEnd>();
        Hear("at-end");
    }

protected:
    void WhenStarted() override { Hear("started"); }
    void EachPhysicsStep() override { Hear("physics"); }
    void EachFrame() override { Hear("frame"); }
    void EachFrameLate() override { Hear("late"); }
    void EachFrameEnd() override { Hear("end"); }
};

/// Inherits all hooks from `Part`.
class Derived : public Part {};

class Ordered : public Component {
    VANTREL_OBJECT(Ordered)
    int32_t HookOrder() const noexcept override { return -1; }
    void WhenCreated() override { Hear("ordered"); }
};
VANTREL_TYPE(Ordered, Component)
class Usual : public Component {
    VANTREL_OBJECT(Usual)
    void WhenCreated() override { Hear("usual"); }
};
VANTREL_TYPE(Usual, Component)

class FrameTest : public EngineFixture {
protected:
    // The string outlives each test, so what an earlier test left must go.
    FrameTest() { heard.clear(); }
    static std::string Heard() { return std::exchange(heard, {}); }
};

TEST_F(FrameTest, ItsStepsHaveTheirOrder) {
    const auto part = SceneNode::Create("node")->Add<Derived>();
    Frame();
    EXPECT_EQ(Heard(), "pointer started frame animations late layout meshes cameras end ");
    part->StartRoutine(part->Wait());
    Frame(40);
    // The 40 ms hold two physics steps, which come before the pointer. The routine ran up to its
    // first wait when it was started, so it goes on here after the hook for the frame, and its
    // second wait ends in the same frame. "started" isn't heard again.
    EXPECT_EQ(Heard(), "physics physics pointer frame routine animations late layout meshes cameras end at-end ");
}

TEST_F(FrameTest, ItsTimesFollowTheClockAndTheScale) {
    Frame();
    Frame(100);
    EXPECT_FLOAT_EQ(EngineFrame::Current().DeltaTime, 0.1f);
    Engine::SetTimeScale(0.5f);
    Frame(100);
    EXPECT_FLOAT_EQ(EngineFrame::Current().DeltaTime, 0.05f);
    EXPECT_FLOAT_EQ(EngineFrame::Current().UnscaledDeltaTime, 0.1f);
    // The first frame adds no time. The next two add 0.1 s each by the clock, which makes 0.2 s
    // unscaled and 0.1 + 0.05 = 0.15 s scaled.
    EXPECT_FLOAT_EQ(EngineFrame::Current().Time, 0.15f);
    EXPECT_FLOAT_EQ(EngineFrame::Current().UnscaledTime, 0.2f);
    EXPECT_EQ(EngineFrame::Current().Number, 3);

    // After a long pause, the physics skips the missed steps.
    SceneNode::Create("node")->Add<Derived>();
    Frame();
    Heard();
    Frame(3'600'000);
    // The other names in a frame take 56 characters and each "physics " takes 8, so fewer than 200
    // leave room for at most 17 steps, although an hour has passed.
    EXPECT_LT(Heard().size(), 200u);
    // A frame without time shows that the skipped steps aren't kept for later.
    Frame(0);
    EXPECT_EQ(Heard().find("physics"), std::string::npos);
}

TEST_F(FrameTest, AClassSetsWhenItsHooksRun) {
    const auto node = SceneNode::Create("node");
    node->Add<Usual>();
    SceneNode::Create("child", node)->Add<Ordered>();
    Heard();
    // The parent's component comes first in the tree and was added first, yet the child's lower
    // order puts it ahead. The order thus holds across the nodes of a copy.
    node->Clone();
    EXPECT_EQ(Heard(), "ordered usual ");
}

}
}
