/*
 * Declares groups of notification types with a localized name, the ids of disabled types, and data
 * for the mobile app.
 */
#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

// A forward declaration is enough for the Ref members. Code that reads the texts needs the full
// header.
class LocalizedText;

class NotificationSettingsGroupData : public Object {
    VANTREL_OBJECT(NotificationSettingsGroupData)
    List<int32_t> NotificationTypes;
    Ref<const LocalizedText> GroupName;
};

class StaticNotificationData : public Object {
    VANTREL_OBJECT(StaticNotificationData)
    Dictionary<int32_t, Ref<const NotificationSettingsGroupData>> NotificationSettings;
    List<int32_t> DisabledNotificationTypeIds;
};

/// The link to the game in the app store, and the release notes.
class StaticMobileData : public Object {
    VANTREL_OBJECT(StaticMobileData)
    List<Ref<const LocalizedText>> ReleaseNotes;
    String AppStoreUrl;
};

}
