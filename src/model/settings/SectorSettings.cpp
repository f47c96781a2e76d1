/*
 * Registers the settings for the player's base and builds the ones that need extra steps.
 * `LocalStorageSettings` parses a compact text entry, while the `Create()` methods read JSON and
 * then fill in what it leaves out, so that the other methods can rely on the result. The total
 * number of outpost slots also depends on the static data, not just on the sign-in.
 */
#include "model/settings/SectorSettings.h"

#include "base/Number.h"
#include "base/Register.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/heroes/EffectInfo.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemId.h"

namespace vantrel {

VANTREL_TYPE(ExternalBuildingsSettings, Object,
    FIELD(Enabled, "e"),
    FIELD(SecondBuildingsPackEnabled, "s"),
    FIELD(UpgradeBoostScrewsPricePerMinute, "u"),
    FIELD(MaxScrewsByCommandCenterLevel, "m"))

VANTREL_TYPE(ExternalSlotsSettings, Object,
    FIELD(Enabled, "e"),
    FIELD(SlotUnlockLevels, "u"),
    FIELD(SecondsMovingToSlot, "m"),
    FIELD(BuildingsSettings, "s"),
    FIELD(ExternalBuildingInstantEnabled, "b"),
    FIELD(AdditionalSlotsCountLimit, "a"))

VANTREL_TYPE(DefenseCenterSettings, Object,
    FIELD(Enabled, "e"),
    FIELD(RequiredUserLevel, "l"))

VANTREL_TYPE(FutureCitySettings, Object,
    FIELD(Enabled, "e"),
    FIELD(RequiredRaidLocationMaxWonLevel, "r"),
    FIELD(RequiredUserLevel, "u"),
    FIELD(FutureLocationRefreshItemEnabled, "i"))

/// For example, "local_storage:0.5;10" means that a building keeps half of its production in its own storage, and that
/// the player must wait 10 minutes between two collections.
LocalStorageSettings::LocalStorageSettings(const SignInParameters& parameters) {
    const String* entry = parameters.Find("local_storage");
    if (!entry) return;
    // The first split removes the name and leaves "0.5;10", and the second one gives "0.5" and
    // "10". The order matters: the factor comes first.
    const auto factorAndMinutes = entry->Split(':')[1].Split(';');
    LocalStorageFactor = Parse<float>(factorAndMinutes[0]);
    MinimumCollectionIntervalMinutes = ParseInt32(factorAndMinutes[1]);
    Enabled = true;
}

Ref<ExternalSlotsSettings> ExternalSlotsSettings::Create(const SignInParameters& parameters) {
    auto settings = parameters.GetJsonOrNew<ExternalSlotsSettings>("external_slots_settings:");
    // `BuildingsEnabled()` dereferences this member whenever `Enabled` is true. If the feature is
    // off, the member may stay null.
    if (settings->Enabled && !settings->BuildingsSettings)
        settings->BuildingsSettings = New<ExternalBuildingsSettings>();
    return settings;
}

// With 4 unlock levels, 2 additional slots and an item whose `ParallelUsage` is 3, the result is 4
// + 2 + 3 = 9. An item without that value adds 1, and a missing item adds nothing. The static data
// must be loaded before the call.
int32_t ExternalSlotsSettings::TotalSlotsCountLimit() const {
    int32_t count = BaseSlotsCountLimit() + AdditionalSlotsCountLimit;
    if (const auto item = StaticData::Current()->BlackMarketData->GetType(
            BlackMarketItemId::EffectAdditionalExternalSlots1C30D))
        count += item->EffectData->ParallelUsage.value_or(1);
    return count;
}

Ref<FutureCitySettings> FutureCitySettings::Create(const SignInParameters& parameters) {
    auto settings = parameters.GetValueJson<FutureCitySettings>("fcs:");
    if (!settings) return New<FutureCitySettings>();
    // This percentage has its own entry outside the JSON. It is read only if the JSON entry
    // exists, otherwise it stays 0.
    settings->FutureLossesResurrectionPercents = parameters.GetValue("future_losses_resurrection_percents:", 0);
    return settings;
}

}
