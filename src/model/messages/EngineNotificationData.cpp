#include "model/messages/EngineNotificationData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(EngineNotificationData, Object, "Assets.Core.Model.Gameplay.Messages.EngineNotificationData",
    FIELD(NotificationSettings, "m"),
    FIELD(InternalNotificationSettings, "g"))

}
