/*
 * Checks when the player's state can be reached and when queued events about it are delivered.
 * Each test signs a player in by hand and runs the main thread's queues through Frame(). A session
 * must be ended with Stop() before another player can sign in.
 */
#include "base/Exception.h"
#include "base/TimeSpan.h"
#include "core/AppModel.h"
#include "core/MainThread.h"
#include "core/UserEvent.h"
#include "core/UserEventQueue.h"
#include "model/player/User.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "support/TestFolder.h"

namespace vantrel {
namespace {

class AppModelUserTest : public testing::Test {
protected:
    AppModelUserTest() {
        MainThread::InitOnMainThread();
        // Without this subscription Frame() would not deliver any user events.
        MainThread::AddSubscriber(Ref<IEvents>(&AppModel::UserEvents()));
    }
    ~AppModelUserTest() override {
        AppModel::Reset();
        MainThread::Reset();
    }
    static void SignIn(int64_t id) {
        const auto user = New<User>();
        user->Id = id;
        user->GameData = New<UserGameData>();
        AppModel::InitUser(user, List<int64_t>::New());
    }
    const TestFolder folder;  // When a session ends, the client reads the settings from this folder again.

    static bool Frame() { return MainThread::TryDispatchEventQueuesOnMainThread(TimeSpan::FromSeconds(10)); }
};

TEST_F(AppModelUserTest, TheStateIsReachedOnlyWhileAPlayerIsLoaded) {
    EXPECT_THROW(AppModel::ReadUser(), InvalidOperationException);
    SignIn(5);
    EXPECT_EQ(AppModel::ReadUser().Id(), 5);
    EXPECT_THROW(SignIn(6), InvalidOperationException);
    AppModel::Stop();
    // The Try form doesn't help when no player is loaded, it throws as well. It gives an empty
    // guard only when another thread holds the state.
    EXPECT_THROW(AppModel::TryEditUser(), InvalidOperationException);
    SignIn(6);
    EXPECT_EQ(AppModel::UserId(), 6);
}

TEST_F(AppModelUserTest, UserEventsWaitForTheStateAndEndWithTheSession) {
    SignIn(5);
    const UserEvent<int> event{"Test.Event"};
    std::vector<int> seen;
    // Multiplying by the id shows whose state the event met. The 1 gives 5 for player 5, and the 2
    // would give 12 if it reached player 6.
    event.Subscribe([&](const UserReadGuard& user, int value) { seen.push_back(value * static_cast<int>(user.Id())); });
    event.Enqueue(1);
    {
        const auto edit = AppModel::EditUser();
        bool otherThreadRead = true;
        // Joined inside the block, so the attempt to read falls within the time of the edit.
        std::thread([&] { otherThreadRead = static_cast<bool>(AppModel::TryReadUser()); }).join();
        EXPECT_FALSE(otherThreadRead);
    }
    EXPECT_TRUE(Frame());
    EXPECT_EQ(seen, std::vector{5});

    event.Enqueue(2);
    AppModel::Stop();
    SignIn(6);
    Frame();
    EXPECT_EQ(seen, std::vector{5});
}

}
}
