#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class AllianceNotification;
class EffectiveTechnologyLevelHistoryItem;

VANTREL_ENUM(UserNotificationType, int32_t, RefreshLocation = 1)

/// A notification from the server to the client. The server sends it as JSON in a message of a chat room that the
/// player can't see.
class ServerNotification : public Object {
    VANTREL_OBJECT(ServerNotification)
    UserNotificationType Type{};
    int64_t LocationId = 0;  // the location to refresh, or the tower that the notification is about
    DateTime NotificationTime;
    List<Ref<AllianceNotification>> AllianceNotifications;
    Ref<EffectiveTechnologyLevelHistoryItem> NewLevels;
    int64_t Revision = 0;  // the revision of the alliance's city or tower after the change
};

}
