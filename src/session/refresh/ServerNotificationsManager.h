#pragma once

#include "base/List.h"
#include "base/Object.h"
#include "base/TimeSpan.h"

namespace vantrel {

class ServerNotification;

enum class AllianceNotificationType : int32_t;

/// Applies what the server tells of the alliance's city and towers, and fetches the locations and joint attacks that it
/// says have changed.
class ServerNotificationsManager : public Object {
public:
    /// Older notices are left out: what they tell has come by other ways.
    static constexpr TimeSpan NotificationDelay{15 * TimeSpan::TicksPerSecond};

    void ProcessNotifications(const List<Ref<ServerNotification>>& notifications);

    /// Whether it counts even if the city is as new as the notice.
    static bool IgnoreRevision(AllianceNotificationType type) noexcept;
};

}
