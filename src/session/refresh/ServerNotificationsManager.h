#pragma once

#include "base/List.h"
#include "base/Object.h"
#include "base/TimeSpan.h"

namespace vantrel {

class ServerNotification;

enum class AllianceNotificationType : int32_t;

/// Applies notifications about the alliance's city and towers. Reloads locations and cooperative attacks that have
/// changed.
class ServerNotificationsManager : public Object {
public:
    /// Notifications that are older than this time are ignored. The server sends them again, for example after the
    /// login, when the client has already loaded the data that contains their changes.
    static constexpr TimeSpan NotificationDelay{15 * TimeSpan::TicksPerSecond};

    void ProcessNotifications(const List<Ref<ServerNotification>>& notifications);

    /// Returns true if events of this type are always applied. They also change data that the city's revision doesn't
    /// cover, such as the alliance's resources. Other events are skipped if the client's data of the city is at least
    /// as new as the notification.
    static bool IgnoreRevision(AllianceNotificationType type) noexcept;
};

}
