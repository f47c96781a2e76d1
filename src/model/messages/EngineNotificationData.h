#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/Object.h"

namespace vantrel {

VANTREL_ENUM(NotificationState, int32_t, Enabled = 0, EnabledWithoutSound = 1, Disabled = 2)

/// The player's settings for notifications.
class EngineNotificationData : public Object {
    VANTREL_OBJECT(EngineNotificationData)
    /// Settings for notifications outside the game, by notification type. A missing type is enabled.
    Dictionary<int32_t, NotificationState> NotificationSettings;
    /// Settings for notifications in the game, by notification type. The value true enables a type. The key -1 is
    /// reversed: its value true disables all notifications.
    Dictionary<int32_t, bool> InternalNotificationSettings;
};

}
