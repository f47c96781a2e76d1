/*
 * Maps both dictionaries of notification settings to their serialized keys.
 */
#include "model/messages/EngineNotificationData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(EngineNotificationData, Object,
    FIELD(NotificationSettings, "m"),
    FIELD(InternalNotificationSettings, "g"))

}
