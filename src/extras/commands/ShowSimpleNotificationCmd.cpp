/*
 * Puts the stored notification into the player's queue and reports start, success and end within
 * the same call.
 */
#include "extras/commands/ShowSimpleNotificationCmd.h"

#include "core/AppModel.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

void ShowSimpleNotificationCmd::Execute() {
    Notifier.OnStarting();
    AppModel::EditUser().Notifications().Enqueue(_notification);
    Notifier.OnOk();
    Notifier.OnFinished();
}

}
