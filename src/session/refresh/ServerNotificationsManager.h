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
    /// Notifications that are older than this time are ignored, because the client has already received their changes
    /// in another way.
    static constexpr TimeSpan NotificationDelay{15 * TimeSpan::TicksPerSecond};

    void ProcessNotifications(const List<Ref<ServerNotification>>& notifications);

    /// Notifications that aren't newer than the data of the alliance's city are skipped. Returns true for the types
    /// that are never skipped.
    static bool IgnoreRevision(AllianceNotificationType type) noexcept;
};

}
