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
    /// Older notifications are ignored. Their changes have already arrived in another way.
    static constexpr TimeSpan NotificationDelay{15 * TimeSpan::TicksPerSecond};

    void ProcessNotifications(const List<Ref<ServerNotification>>& notifications);

    /// Returns true if the notification must be applied even if the city already has its revision.
    static bool IgnoreRevision(AllianceNotificationType type) noexcept;
};

}
