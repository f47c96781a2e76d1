#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/Object.h"

namespace vantrel {

VANTREL_ENUM(NotificationState, int32_t, Enabled = 0, EnabledWithoutSound = 1, Disabled = 2)

/// How the player wants to be notified.
class EngineNotificationData : public Object {
    VANTREL_OBJECT(EngineNotificationData)
    /// Outside the game, by notification type; enabled where there is none.
    Dictionary<int32_t, NotificationState> NotificationSettings;
    /// In the game; -1 with `true` switches all off.
    Dictionary<int32_t, bool> InternalNotificationSettings;
};

}
