/*
 * Maps the notification settings to short string keys and takes over newer settings from another
 * object. `UserUIData` passes its settings on to a shared helper, while the settings object itself
 * replaces its dictionary.
 */
#include "model/player/UserUIData.h"

#include "base/Register.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserPart.h"

namespace vantrel {

VANTREL_USER_RECORD(UiData)

VANTREL_TYPE(BattlePreferences, Object,
    FIELD(AttackReports, "a"),
    FIELD(DefenceReports, "d"),
    FIELD(ReconReports, "r"))

VANTREL_TYPE(UserNotificationPreference, Object,
    FIELD(Enabled, "e"),
    FIELD(Battle, "b"))

VANTREL_TYPE(UserNotificationPreferenceData, Object,
    FIELD(Preferences, "p"))

VANTREL_TYPE(UserUIData, Object, FIELD(UserNotificationSettings, "n"))

void UserNotificationPreferenceData::Update(UserEditGuard&, const Ref<UserNotificationPreferenceData>& other) {
    // This replaces the dictionary instead of merging it, so a category that is missing in `other`
    // has no entry afterwards.
    Preferences = other->Preferences;
}

void UserUIData::Update(UserEditGuard& user, const Ref<UserUIData>& other) {
    UpdatableUtils::Update(user, UserNotificationSettings, other->UserNotificationSettings);
}

}
