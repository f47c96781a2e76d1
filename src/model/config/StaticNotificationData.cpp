#include "model/config/StaticNotificationData.h"

#include "base/Register.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

VANTREL_TYPE(NotificationSettingsGroupData, Object, "Assets.Core.Model.Static.NotificationSettingsGroupData",
    FIELD(NotificationTypes, "n"),
    FIELD(GroupName, "g"))

VANTREL_TYPE(StaticNotificationData, Object, "Assets.Core.Model.Static.StaticNotificationData",
    FIELD(NotificationSettings, "n"),
    FIELD(DisabledNotificationTypeIds, "d"))

VANTREL_TYPE(StaticMobileData, Object, "Assets.Core.Model.Static.StaticMobileData",
    FIELD(ReleaseNotes, "r"),
    FIELD(AppStoreUrl, "s"))

}
