/*
 * Reduces the state of the connection to a single message, which is worked out anew at each
 * refresh and so disappears once its cause is gone.
 */
#include "screens/scene/navigation/ConnectionContext.h"

#include "base/Register.h"
#include "services/game/GameCmdCoordinator.h"
#include "services/game/GameServerConnectionStatus.h"

namespace vantrel {

VANTREL_TYPE(ConnectionContext, RefreshableContext, FIELD(Problem))

void ConnectionContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable<GlobalEventConnectionChanged>("ConnectionContext");
    Subscriber.EnableOnNormalized(user);  // no event reports that the server is silent, so check it regularly
}

void ConnectionContext::Refresh(const UserReadGuard&) {
    // The first match wins. For example, if the connection is lost and the game is also outdated,
    // only `mainScene-noConnection` is shown.
    if (GameServerConnectionStatus::IsLost() || GameCmdCoordinator::IsServerSilent())
        Problem.SetLocalizedValue("mainScene-noConnection");
    else if (GameCmdCoordinator::IsReplaced())
        Problem.SetLocalizedValue("mainScene-otherDevice");
    else if (GameCmdCoordinator::IsOutdated())
        Problem.SetLocalizedValue("mainScene-gameUpdated");
    else
        Problem.Set("");
}

}
