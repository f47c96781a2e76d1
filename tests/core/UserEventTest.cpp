/*
 * Tests user events, which are enqueued in the current `UserEventQueue` and reach their
 * subscribers in a later frame. The fixture makes the queue current and adds it to the main
 * thread. Its flags `isActive` and `isFree` decide whether there is a player and whether the
 * player's state can be read. Subscribers append to `calls`, so one text shows what was delivered
 * and in what order.
 */
#include "core/UserEvent.h"

#include "core/CoreFixture.h"
#include "core/UserEventQueue.h"
#include "support/SteppedClock.h"
#include "system/System.h"

namespace vantrel {
namespace {

class UserEventTest : public CoreFixture {
protected:
    UserEventTest() {
        UserEventQueue::SetCurrent(_queue);
        MainThread::AddSubscriber(_queue);
        number.Subscribe([this](const UserReadGuard& guard, int value) {
            // Compares addresses, so the guard has to reach the subscriber as the same object that
            // the reader got.
            EXPECT_EQ(&guard, &Guard());
            calls += std::to_string(value) + ' ';
        });
    }
    ~UserEventTest() override { UserEventQueue::SetCurrent(nullptr); }

    // The tests only pass this guard on. They never use it.
    static const UserReadGuard& Guard() {
        static const int64_t place = 0;
        return reinterpret_cast<const UserReadGuard&>(place);
    }

    const UserEvent<int> number{"Test.Number"};
    bool isActive = true;
    bool isFree = true;
    std::string calls;

private:
    // The first function tells whether there is a player. The second calls the reader with the
    // guard and returns whether it did. When it returns false, the events stay in the queue.
    const Ref<UserEventQueue> _queue = New<UserEventQueue>(
        Func<bool()>([this] { return isActive; }),
        Func<bool(const UserEventQueue::Reader&)>([this](const UserEventQueue::Reader& read) {
            if (isFree) read(Guard());
            return isFree;
        }));
};

TEST_F(UserEventTest, EqualRaisesBecomeTheLastOfThem) {
    // Both events have the same name but remain two events: raising `b` doesn't replace `a`.
    const UserEvent<> a{"Test.Same"}, b{"Test.Same"};
    a.Subscribe([&](const UserReadGuard&) { calls += "a "; });
    b.Subscribe([&](const UserReadGuard&) { calls += "b "; });
    // The raises are a, 5, b, 7, a, 5. An earlier raise of the same event with the same value
    // gives way to the last one, which leaves b, 7, a, 5.
    a.Enqueue();
    number.Enqueue(5);
    b.Enqueue();
    number.Enqueue(7);
    a.Enqueue();
    number.Enqueue(5);
    EXPECT_EQ(calls, "");
    EXPECT_TRUE(Frame());
    EXPECT_EQ(calls, "b 7 a 5 ");
    EXPECT_TRUE(Frame());
    EXPECT_EQ(calls, "b 7 a 5 ");
}

TEST_F(UserEventTest, WaitsForThePlayersStateAndIsDroppedWithoutAPlayer) {
    isFree = false;
    number.Enqueue(1);
    EXPECT_FALSE(Frame());
    isFree = true;
    EXPECT_TRUE(Frame());
    EXPECT_EQ(calls, "1 ");
    isActive = false;
    // Without a player the event is taken out and lost, so 2 doesn't appear after the player is
    // back.
    number.Enqueue(2);
    EXPECT_TRUE(Frame());
    isActive = true;
    EXPECT_TRUE(Frame());
    EXPECT_EQ(calls, "1 ");

    UserEventQueue::SetCurrent(nullptr);
    number.Enqueue(3);
    Frame();
    EXPECT_EQ(calls, "1 ");
}

TEST_F(UserEventTest, LeavesTheRestForTheNextFrameWhenTimeIsUp) {
    const auto clock = New<SteppedClock>();
    const Using usingClock(clock);
    std::vector<std::string> records;
    const Action<const String&> note = [&](const String& record) { records.emplace_back(record.View()); };
    EngineConsoleLogger::LogAdded().Subscribe(note);
    // Each delivery takes 15 ms. After three of them 45 ms have passed, which is over the limit of
    // 42, so 3 and 4 stay.
    number.Subscribe([&](const UserReadGuard&, int) { clock->AdvanceMilliseconds(15); });
    for (int i = 0; i < 5; ++i) number.Enqueue(i);
    EXPECT_TRUE(Frame(TimeSpan::FromMilliseconds(42)));
    EXPECT_EQ(calls, "0 1 2 ");
    // With no time at all nothing is delivered, but the delay is still logged.
    EXPECT_TRUE(Frame(TimeSpan()));
    EXPECT_EQ(calls, "0 1 2 ");
    EXPECT_TRUE(Frame());
    EXPECT_EQ(calls, "0 1 2 3 4 ");
    EngineConsoleLogger::LogAdded().Unsubscribe(note);
    ASSERT_EQ(records.size(), 2u);
    EXPECT_THAT(records[0], testing::HasSubstr("Frame cutter. User event queue. Completed: '3', left: '2'."));
    EXPECT_THAT(records[1], testing::HasSubstr("Completed: '0', left: '2'."));
}

}
}
