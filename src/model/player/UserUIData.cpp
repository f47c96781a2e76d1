#include "model/player/UserUIData.h"

#include "base/Register.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserPart.h"

namespace vantrel {

VANTREL_USER_RECORD(UiData)

VANTREL_TYPE(BattlePreferences, Object, "Assets.Core.Model.Gameplay.Users.BattlePreferences",
    FIELD(AttackReports, "a"),
    FIELD(DefenceReports, "d"),
    FIELD(ReconReports, "r"))

VANTREL_TYPE(UserNotificationPreference, Object, "Assets.Core.Model.Gameplay.Users.UserNotificationPreference",
    FIELD(Enabled, "e"),
    FIELD(Battle, "b"))

VANTREL_TYPE(UserNotificationPreferenceData, Object, "Assets.Core.Model.Gameplay.Users.UserNotificationPreferenceData",
    FIELD(Preferences, "p"))

VANTREL_TYPE(UserUIData, Object, "Assets.Core.Model.Gameplay.Users.UserUIData", FIELD(UserNotificationSettings, "n"))

void UserNotificationPreferenceData::Update(UserEditGuard&, const Ref<UserNotificationPreferenceData>& other) {
    Preferences = other->Preferences;
}

void UserUIData::Update(UserEditGuard& user, const Ref<UserUIData>& other) {
    UpdatableUtils::Update(user, UserNotificationSettings, other->UserNotificationSettings);
}

}
