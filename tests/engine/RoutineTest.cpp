/*
 * Checks when routines go on, stop and fail. The routines of a Worker write words to a shared
 * string, and its frame hook writes a bar, so the bars show in which frame and on which side of
 * the hook a routine went on. Heard returns the string and empties it. Several tests disable the
 * worker to keep the bars out, which works because its routines run on regardless.
 */
#include "engine/EngineFixture.h"
#include "engine/nodes/SceneNode.h"
#include "engine/nodes/Waits.h"

namespace vantrel {
namespace {

std::string heard;

void Hear(const char* what) {
    heard += what;
    heard += ' ';
}

class Worker : public Component {
public:
    // Passes through the kinds of waits one after another, with a word after each that tells when
    // it ended.
    Routine Waits() {
        Hear("begin");
        co_yield nullptr;
        Hear("frame");
        co_yield New<WaitForFrameEnd>();
        Hear("end");
        co_yield New<WaitForPhysicsStep>();
        Hear("physics");
        co_yield New<WaitForSeconds>(0.1f);
        Hear("game");
        co_yield New<WaitForRealSeconds>(0.1f);
        Hear("real");
        co_yield New<WaitUntil>([this] { return isReady; });
        Hear("ready");
        // Waiting for another routine lasts until that one has ended. It begins at once, inside
        // StartRoutine.
        co_yield StartRoutine(Blink(2));
        Hear("last");
    }
    Routine Blink(int times) {
        for (int i = 0; i < times; ++i) {
            Hear("blink");
            co_yield nullptr;
        }
    }
    // Stopping doesn't cut off the running code: it goes on to the next co_yield and rests there.
    // Started again, it continues with "3".
    Routine StopsItself() {
        Hear("1");
        co_yield nullptr;
        Hear("2");
        StopRoutine(own);
        co_yield nullptr;
        Hear("3");
    }
    Routine Fails() {
        co_yield nullptr;
        throw Exception("no luck");
    }
    // The code after DestroyNow still runs up to the next co_yield, but is never resumed from
    // there.
    Routine EndsItsNode() {
        co_yield nullptr;
        Hear("ends");
        Node()->DestroyNow();
        Hear("after");
        co_yield nullptr;
        Hear("never");
    }

    void EachFrame() override { Hear("|"); }

    bool isReady = false;
    Routine own;
};

class RoutineTest : public EngineFixture {
protected:
    RoutineTest() { heard.clear(); }
    static std::string Heard() { return std::exchange(heard, {}); }

    const Link<SceneNode> node = SceneNode::Create("node");
    const Link<Worker> worker = node->Add<Worker>();
};

TEST_F(RoutineTest, EachWaitGoesOnAtItsMoment) {
    Frame();
    Heard();
    const auto running = worker->StartRoutine(worker->Waits());
    EXPECT_EQ(Heard(), "begin ");
    Frame();
    // The wait for the next frame ends after the frame hook, and the wait for the frame's end is
    // over within the same frame.
    EXPECT_EQ(Heard(), "| frame end ");
    Frame(20);
    EXPECT_EQ(Heard(), "physics | ");
    Engine::SetTimeScale(0);
    // At a scale of 0, this second of real time doesn't count for the wait of 0.1 s in game time.
    Frame(1000);
    EXPECT_EQ(Heard(), "| ");
    Engine::SetTimeScale(1);
    Frame(90);
    EXPECT_EQ(Heard(), "| ");
    // The game time since the wait began is now 90 + 20 = 110 ms, which is past 100.
    Frame(20);
    EXPECT_EQ(Heard(), "| game ");
    Engine::SetTimeScale(0);
    // The scale is 0 again, so only the wait in real time can end.
    Frame(110);
    EXPECT_EQ(Heard(), "| real ");
    Frame();
    // Set after the frame, so the condition is first seen as true in the next one.
    worker->isReady = true;
    EXPECT_EQ(Heard(), "| ");
    Frame();
    EXPECT_EQ(Heard(), "| ready blink ");
    Frame();
    EXPECT_EQ(Heard(), "| blink ");
    EXPECT_TRUE(running->IsRunning());
    Frame();
    Frame();
    // The inner routine ends in the first of these frames, and the outer one goes on in the
    // second.
    EXPECT_EQ(Heard(), "| | last ");
    EXPECT_FALSE(running->IsRunning());
}

TEST_F(RoutineTest, ItEndsWithItsNodesActivityButNotWhenMerelyDisabled) {
    worker->StartRoutine(worker->Blink(100));
    worker->SetEnabled(false);
    Heard();
    Frame();
    EXPECT_EQ(Heard(), "blink ");
    node->SetActive(false);
    node->SetActive(true);
    Frame();
    // Switching the node off ended the routine for good. Activity alone doesn't bring it back.
    EXPECT_EQ(Heard(), "");
}

TEST_F(RoutineTest, StoppedAndStartedAgainItGoesOnAfterItsLastWait) {
    worker->SetEnabled(false);
    const auto routine = worker->Blink(3);
    worker->StartRoutine(routine);
    worker->StopRoutine(routine);
    Frame();
    EXPECT_EQ(Heard(), "blink ");
    worker->StartRoutine(routine);
    // No frame lies between: starting it again runs it at once to its next wait, without repeating
    // the first round.
    EXPECT_EQ(Heard(), "blink ");

    worker->StopRoutines();
    worker->own = worker->StopsItself();
    worker->StartRoutine(worker->own);
    Frame();
    Frame();
    EXPECT_EQ(Heard(), "1 2 ");
    worker->StartRoutine(worker->own);
    EXPECT_EQ(Heard(), "3 ");
    worker->own = Routine();
}

TEST_F(RoutineTest, AFailureEndsOnlyItsOwnRoutine) {
    worker->SetEnabled(false);
    worker->StartRoutine(worker->Fails());
    worker->StartRoutine(worker->EndsItsNode());
    const auto other = SceneNode::Create("other")->Add<Worker>();
    other->SetEnabled(false);
    int calls = 0;
    other->CallLater(0.05f, [&] { ++calls; });
    // The call is still made on the inactive node, unlike a routine, which would end here. The
    // four frames below pass more than its 0.05 s.
    other->Node()->SetActive(false);
    Frame();
    Frame();
    EXPECT_EQ(Heard(), "ends after ");
    // Only the exception is logged. The routine that destroys its node ends without an error,
    // although the one started before it failed in the same frame.
    EXPECT_EQ(errors.size(), 1u);
    EXPECT_FALSE(worker);
    Frame();
    Frame();
    EXPECT_EQ(calls, 1);
}

}
}
