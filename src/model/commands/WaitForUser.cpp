/*
 * Repeats AppModel::EditUser() until it returns a guard, and rethrows when waiting can't help.
 */
#include "model/commands/WaitForUser.h"

#include "base/Exception.h"
#include "core/AppModel.h"
#include "core/LogManager.h"

namespace vantrel {

static constinit Logger Log("WaitForUser");

UserEditGuard WaitForUser() {
    // Kept for comparison, because another player may sign in during the wait.
    const int64_t playerId = AppModel::UserId();
    for (;;) {
        try {
            return AppModel::EditUser();
        } catch (const InvalidOperationException&) {
            // A lock held by this thread can't be released while it loops.
            if (UserReadGuard::Current() || !AppModel::IsActive() || AppModel::UserId() != playerId) throw;
            Log.Error("The player's state is still in use", ExceptionRef::Current());
        }
    }
}

}
