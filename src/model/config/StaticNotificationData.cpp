/*
 * Registers the notification settings and the mobile app data.
 */
#include "model/config/StaticNotificationData.h"

#include "base/Register.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

// Keys count per type: n is NotificationTypes here but NotificationSettings in
// StaticNotificationData.
VANTREL_TYPE(NotificationSettingsGroupData, Object,
    FIELD(NotificationTypes, "n"),
    FIELD(GroupName, "g"))

VANTREL_TYPE(StaticNotificationData, Object,
    FIELD(NotificationSettings, "n"),
    FIELD(DisabledNotificationTypeIds, "d"))

VANTREL_TYPE(StaticMobileData, Object,
    FIELD(ReleaseNotes, "r"),
    FIELD(AppStoreUrl, "s"))

}
