/*
 * Describes which notifications a player wants, as nested objects. `UserUIData` holds the
 * settings, these hold one preference for each category, and a preference combines an on/off
 * choice with details about battle reports.
 */
#pragma once

#include <cstdint>
#include <optional>

#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/Object.h"

namespace vantrel {

class UserEditGuard;

// `None` must stay 0, because the empty initializers in `BattlePreferences` produce this value.
VANTREL_ENUM(BattleReportPreference, int32_t, None = 0, Win = 10, Lose = 20, All = 30)

VANTREL_ENUM(UserNotificationCategory, int32_t, DevelopmentFinish = 10, ReturnUnits = 20, DailyQuests = 30,
             TroopsQueue = 40, BattleReports = 50, TradeUnitArrival = 60, BuildingFinished = 70,
             InventoryItemUpgrade = 80, InventoryItemDismantling = 90, AllianceHelpResponse = 110,
             AllianceHelpAttackRequestExpired = 120, TierUpgrade = 130)

/// The battle reports about which the player wants to be notified.
class BattlePreferences : public Object {
    VANTREL_OBJECT(BattlePreferences)
    BattleReportPreference AttackReports{};
    BattleReportPreference DefenceReports{};
    BattleReportPreference ReconReports{};
};

class UserNotificationPreference : public Object {
    VANTREL_OBJECT(UserNotificationPreference)
    std::optional<bool> Enabled;  // null if the player hasn't chosen
    // Null unless it has been set, so check it before reading the report preferences.
    Ref<BattlePreferences> Battle;
};

class UserNotificationPreferenceData : public Object {
    VANTREL_OBJECT(UserNotificationPreferenceData)
    Dictionary<int32_t, Ref<UserNotificationPreference>> Preferences;  // by `UserNotificationCategory`

    // The implementation doesn't use `user`. The parameter gives this method the same form as
    // UserUIData::Update().
    void Update(UserEditGuard& user, const Ref<UserNotificationPreferenceData>& other);
};

/// The notifications that the player wants to receive.
class UserUIData : public Object {
    VANTREL_OBJECT(UserUIData)
    Ref<UserNotificationPreferenceData> UserNotificationSettings;

    void Update(UserEditGuard& user, const Ref<UserUIData>& other);
};

}
