#include "model/commands/WaitForUser.h"

#include "base/Exception.h"
#include "core/AppModel.h"
#include "core/LogManager.h"

namespace vantrel {

static constinit Logger Log("WaitForUser");

/// Waits until this thread can edit the player's state, and returns the guard for it. EditUserOrUseCurrent() throws if
/// another thread uses the state for too long. But the result of a request must not be lost, so this function then
/// tries again. Throws only if the player has signed out, or if this thread still locks the state of another player.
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
