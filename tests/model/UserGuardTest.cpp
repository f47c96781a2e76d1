/*
 * Checks the guards that lock a player's state for reading or editing. Each test opens guards on
 * one wrapper, built without AppModel, and looks at the lock and at the current guard of the
 * thread.
 */
#include <thread>

#include "base/Exception.h"
#include "model/player/User.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"
#include "services/accounts/UserSocialData.h"

namespace vantrel {
namespace {

class UserGuard : public testing::Test {
protected:
    UserGuard() {
        auto user = New<User>();
        user->Id = 5;
        user->GameData = New<UserGameData>();
        wrapper = New<UserWrapper>(user, List<int64_t>::New());
    }

    Ref<UserWrapper> wrapper;
};

TEST_F(UserGuard, InnerGuardsShareTheLock) {
    UserEditGuard edit(wrapper);
    {
        UserReadGuard read(wrapper);
        EXPECT_EQ(read.Id(), 5);
        // The inner guard doesn't become the current one, and closing it must not release the
        // outer guard's lock.
        EXPECT_EQ(UserReadGuard::Current(), &edit);
    }
    EXPECT_TRUE(wrapper->Lock().IsEntered());
    EXPECT_EQ(UserEditGuard::Current(), &edit);
    edit.Dispose();
    // A second Dispose has no effect, and the destructor may follow as well. After closing, access
    // to the player throws.
    edit.Dispose();
    EXPECT_FALSE(wrapper->Lock().IsEntered());
    EXPECT_EQ(UserEditGuard::Current(), nullptr);
    EXPECT_THROW(edit.Shop(), InvalidOperationException);
}

TEST_F(UserGuard, TryingDoesNotWaitForAnotherThread) {
    UserReadGuard read(wrapper);
    // Another thread is needed because a second guard on this one would share the lock. It is
    // joined while the outer guard is still open.
    std::thread([&] {
        // With true the guard gives up at once instead of waiting, so ContextOpened must be
        // checked before use.
        UserEditGuard edit(wrapper, true);
        EXPECT_FALSE(edit.ContextOpened());
        EXPECT_EQ(UserEditGuard::Current(), nullptr);
    }).join();
}

TEST_F(UserGuard, KeepsTheStateUntilItCloses) {
    UserReadGuard read(wrapper);
    // Drops the fixture's reference, so only the guard keeps the state alive.
    wrapper = nullptr;
    EXPECT_EQ(read.Id(), 5);
    EXPECT_THROW(UserReadGuard(nullptr), InvalidOperationException);
}

}
}
