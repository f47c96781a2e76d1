/*
 * Checks events whose handlers may throw without stopping the others, and global events that are
 * found by their type. Handlers run at once with Dispatch, while Enqueue can put a call off until
 * Frame runs the main thread's queue. Most tests collect the calls in one string, where both the
 * order and the numbers count. The errors of failed handlers arrive in the fixture's list.
 */
#include "core/EventNoExcept.h"

#include "base/Exception.h"
#include "core/CoreFixture.h"
#include "core/EventSubscriber.h"

namespace vantrel {
namespace {

// The type stands for the event: subscribers are found by it, and its name appears in the log.
struct GlobalEventTest {
    int Number;
};

class EventTest : public CoreFixture {
protected:
    // Each call makes a new action, which counts as different from an earlier one with the same
    // name. The pointer is kept and not the text, so pass a literal.
    Action<int> Note(const char* name) {
        return [this, name](int number) { calls += name + std::to_string(number) + ' '; };
    }
    std::string calls;
};

TEST_F(EventTest, CallsInOrderAndLogsTheOneThatFails) {
    const EventNoExcept<int> event("Chat.Updated");
    event.Subscribe(Note("a"), "first");
    event.Subscribe([](int) { throw FormatException("no\nnumber"); }, "second");
    // This handler has no name and throws something that isn't an exception, so the log shows an
    // empty name and "Unknown exception".
    event.Subscribe([](int) { throw 5; });
    event.Subscribe(Note("b"), "third");
    event.Dispatch(3);
    EXPECT_EQ(calls, "a3 b3 ");
    EXPECT_THAT(errors, testing::ElementsAre("Chat.Updated: handler second thrown exception - no\nnumber",
                                             "Chat.Updated: handler  thrown exception - Unknown exception"));
}

TEST_F(EventTest, ARaiseSeesTheSubscribersItBeganWith) {
    const EventNoExcept<int> event("event");
    const auto late = Note("late");
    // Changes the subscribers in the middle of a raise. The first raise still calls "late",
    // although it was just unsubscribed, and doesn't call "new" yet.
    const Action<int> changes = [&](int) {
        event.Unsubscribe(late);
        event.Subscribe(Note("new"));
    };
    event.Subscribe(changes);
    event.Subscribe(late);
    event.Dispatch(1);
    EXPECT_EQ(calls, "late1 ");
    // Otherwise the second raise would subscribe another "new".
    event.Unsubscribe(changes);
    event.Dispatch(2);
    EXPECT_EQ(calls, "late1 new2 ");
}

TEST_F(EventTest, UnsubscribesOneAtATimeTheEarliestFirst) {
    const EventNoExcept<int> event("event");
    const auto twice = Note("x");
    event.Subscribe(twice, "one");
    event.Subscribe(Note("y"));
    event.Subscribe(twice, "two");
    event.Unsubscribe(Note("x"));  // This is another action, although it does the same.
    event.Dispatch(1);
    // Removes the subscription named "one", so the x that remains comes after y: "y2 x2".
    event.Unsubscribe(twice);
    event.Dispatch(2);
    event.Unsubscribe(twice);
    // Nothing is left to remove, and the call is ignored.
    event.Unsubscribe(twice);
    event.Dispatch(3);
    EXPECT_EQ(calls, "x1 y1 x1 y2 x2 y3 ");
}

TEST_F(EventTest, EnqueueRunsAtOnceOnlyWithoutArgumentsOnTheMainThread) {
    const EventNoExcept<> plain("plain");
    const EventNoExcept<int> number("number");
    const Action<> notePlain = [&] { calls += "plain "; };
    plain.Enqueue();
    number.Enqueue(1);  // There are no subscribers yet, so this call is never delivered.
    plain.Subscribe(notePlain);
    number.Subscribe(Note("n"));
    Frame();
    EXPECT_EQ(calls, "");

    int value = 2;
    number.Enqueue(value);
    // The waiting call has its own copy of the argument and still delivers 2.
    value = 3;
    // Runs before the number that was queued earlier, because a call without arguments doesn't
    // wait on the main thread.
    plain.Enqueue();
    EXPECT_EQ(calls, "plain ");
    // From another thread even this call waits for a frame. The join makes sure that it is queued
    // before the check.
    std::thread([&] { plain.Enqueue(); }).join();
    EXPECT_EQ(calls, "plain ");
    Frame();
    EXPECT_EQ(calls, "plain n2 plain ");
}

TEST_F(EventTest, GlobalEventsReachBothChannelsOfTheirType) {
    std::string order;
    const Action<const GlobalEventTest&> note = [&](const GlobalEventTest& e) {
        order += std::to_string(e.Number) + (MainThread::IsCurrent() ? "m " : "w ");
    };
    StaticEvent::SubscribeAsyncOnMainThread<GlobalEventTest>("main", note);
    StaticEvent::SubscribeSync<GlobalEventTest>("sync", note);
    StaticEvent::SubscribeSync<GlobalEventTest>("broken", [](const GlobalEventTest&) { throw Exception("no"); });
    // The subscribers of the sync channel run at once on this worker, marked w, and the others
    // wait for the frame, marked m.
    std::thread([] {
        StaticEvent::DispatchEnqueue(GlobalEventTest{1});
        StaticEvent::DispatchEnqueue(GlobalEventTest{2});
    }).join();
    EXPECT_EQ(order, "1w 2w ");
    Frame();
    EXPECT_EQ(order, "1w 2w 1m 2m ");
    EXPECT_EQ(errors.at(0), "GlobalEventTest (sync): handler broken thrown exception - no");

    // One call removes the action from both channels. It must happen before the test ends, because
    // the action refers to a local string.
    StaticEvent::Unsubscribe<GlobalEventTest>(note);
    StaticEvent::DispatchEnqueue(GlobalEventTest{3});
    Frame();
    EXPECT_EQ(order, "1w 2w 1m 2m ");
}

TEST_F(EventTest, ASubscriberDropsAllItsSubscriptionsAlsoToEventsThatAreGone) {
    const EventNoExcept<int> first("first");
    auto second = std::make_unique<EventNoExcept<int>>("second");
    EventSubscriber subscriber;
    subscriber.Subscribe(first, Note("a"));
    subscriber.Subscribe(*second, Note("b"));
    subscriber.SubscribeSync<GlobalEventTest>("test", [&](const GlobalEventTest&) { calls += "g "; });
    first.Dispatch(1);
    second->Dispatch(2);
    StaticEvent::DispatchEnqueue(GlobalEventTest{3});
    EXPECT_EQ(calls, "a1 b2 g ");
    // The event goes while the subscriber still has a subscription to it. Dispose must cope with
    // that, and a second Dispose does nothing.
    second = nullptr;
    subscriber.Dispose();
    subscriber.Dispose();
    first.Dispatch(4);
    StaticEvent::DispatchEnqueue(GlobalEventTest{5});
    EXPECT_EQ(calls, "a1 b2 g ");
    // A disposed subscriber can be used again.
    subscriber.Subscribe(first, Note("c"));
    first.Dispatch(6);
    EXPECT_EQ(calls, "a1 b2 g c6 ");
}

}
}
