/*
 * Tests the queue of actions for the main thread and the event queues that are asked in each
 * frame. Actions are enqueued with a name, and `Frame` of the fixture then runs a batch and
 * returns whether an event queue gave true. Errors that the batch logs arrive in `errors` of the
 * fixture.
 */
#include "core/MainThread.h"

#include "base/Exception.h"
#include "core/CoreFixture.h"

namespace vantrel {
namespace {

using testing::ElementsAre;

class MainThreadTest : public CoreFixture {};

// Stands in for an event queue. It notes the time limit of each call, so the tests see whether it
// was asked, and returns what the test has set.
class Queue : public Implements<Object, IEvents> {
public:
    bool Dispatch(TimeSpan timeLimit) override {
        limits.push_back(timeLimit.Ticks());
        return result;
    }
    bool result = false;
    std::vector<int64_t> limits;
};

TEST_F(MainThreadTest, RunsABatchInOrderAndLogsTheActionThatFails) {
    std::string calls;
    MainThread::Enqueue("first", [&] {
        calls += 'a';
        // An action that is enqueued during a batch waits for the next one. So the first frame
        // gives "ab" and the second adds "c".
        MainThread::Enqueue("later", [&] { calls += 'c'; });
    });
    MainThread::Enqueue("Chat", [] { throw FormatException("broken"); });
    MainThread::Enqueue("last", [&] { calls += 'b'; });
    EXPECT_FALSE(Frame());
    EXPECT_EQ(calls, "ab");
    EXPECT_THAT(errors, ElementsAre("Chat: action thrown exception - broken"));
    Frame();
    EXPECT_EQ(calls, "abc");
}

TEST_F(MainThreadTest, ABrokenLogSubscriberStopsNeitherBatchNorOtherSubscribers) {
    // Logging the failure of "Chat" calls this subscriber, which fails too. Its own failure is
    // reported under the name "file" and reaches `errors` before the message that caused it.
    const Action<const String&> broken = [](const String&) { throw Exception("disk full"); };
    EngineConsoleLogger::LogAdded().Subscribe(broken, "file");
    bool ran = false;
    MainThread::Enqueue("Chat", [] { throw Exception("broken"); });
    MainThread::Enqueue("next", [&] { ran = true; });
    Frame();
    EngineConsoleLogger::LogAdded().Unsubscribe(broken);
    EXPECT_TRUE(ran);
    EXPECT_THAT(errors, ElementsAre("EngineConsoleLogger.LogAdded: handler file thrown exception - disk full",
                                    "Chat: action thrown exception - broken"));
}

TEST_F(MainThreadTest, AsksQueuesUntilOneGivesTrue) {
    const auto first = New<Queue>(), second = New<Queue>();
    MainThread::AddSubscriber(first);
    MainThread::AddSubscriber(second);
    EXPECT_FALSE(Frame(TimeSpan(5)));
    // True ends the round, so the second queue isn't asked in this frame and has noted just the
    // limit 5.
    first->result = true;
    EXPECT_TRUE(Frame(TimeSpan(7)));
    EXPECT_THAT(first->limits, ElementsAre(5, 7));
    EXPECT_THAT(second->limits, ElementsAre(5));
}

TEST_F(MainThreadTest, KnowsItsThread) {
    EXPECT_THROW(MainThread::InitOnMainThread(), InvalidOperationException);
    bool ran = false;
    std::thread([&] {
        EXPECT_FALSE(MainThread::IsCurrent());
        // On another thread the action is only enqueued. It runs in the next frame of the main
        // thread, while the call "at once" below runs before it returns.
        MainThread::DispatchOrEnqueue("posted", [&] { ran = true; });
        try {
            Frame();
            ADD_FAILURE();
        } catch (const InvalidOperationException& e) {
            EXPECT_THAT(std::string(e.Message().View()),
                        testing::MatchesRegex("method must be called on Main Thread\r\n"
                                              "MainThread\\.Try.*\\(\\), line .*"));
        }
    }).join();
    EXPECT_FALSE(ran);
    Frame();
    EXPECT_TRUE(ran);
    MainThread::DispatchOrEnqueue("at once", [&] { ran = false; });
    EXPECT_FALSE(ran);

    // After the reset no main thread is known. The unsafe question then answers true and the safe
    // one false. `DispatchOrEnqueue` can't choose and throws, but `Enqueue` keeps the action until
    // a thread is set.
    MainThread::Reset();
    EXPECT_TRUE(MainThread::IsCurrentUnsafe());
    EXPECT_FALSE(MainThread::IsCurrentSafe());
    EXPECT_THROW(MainThread::DispatchOrEnqueue("early", [] {}), InvalidOperationException);
    MainThread::Enqueue("early", [&] { ran = true; });
    MainThread::InitOnMainThread();
    Frame();
    EXPECT_TRUE(ran);
}

}
}
