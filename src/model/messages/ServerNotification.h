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

/// A notice of the server. It comes as the text of a chat message, in rooms that nobody sees.
class ServerNotification : public Object {
    VANTREL_OBJECT(ServerNotification)
    UserNotificationType Type{};
    int64_t LocationId = 0;  // to refresh, or the tower that this is about
    DateTime NotificationTime;
    List<Ref<AllianceNotification>> AllianceNotifications;
    Ref<EffectiveTechnologyLevelHistoryItem> NewLevels;
    int64_t Revision = 0;  // of the alliance's city or the tower, after this
};

/// Applies notices to the alliance's city and the map. Weak: a program may do without them.
[[gnu::weak]] void ProcessServerNotifications(const List<Ref<ServerNotification>>& notifications);

}
