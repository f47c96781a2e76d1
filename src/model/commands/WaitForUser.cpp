#include "model/commands/WaitForUser.h"

#include "base/Exception.h"
#include "core/AppModel.h"
#include "core/LogManager.h"

namespace vantrel {

static constinit Logger Log("WaitForUser");

/// Waits until this thread can edit the player's state, and returns the guard for it. Use this to store the result of a
/// request, which must not be lost. Throws only if the player has signed out, or if this thread has a read guard,
/// because it would wait for itself.
UserEditGuard WaitForUser() {
    const int64_t playerId = AppModel::UserId();
    for (;;) {
        try {
            return AppModel::EditUserOrUseCurrent();
        } catch (const InvalidOperationException&) {
            if (UserReadGuard::Current() || !AppModel::IsActive() || AppModel::UserId() != playerId) throw;
            Log.Error("The player's state is still in use", ExceptionRef::Current());
        }
    }
}

}
