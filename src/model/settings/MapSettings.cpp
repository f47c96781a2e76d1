/*
 * Registers the map settings under their short keys and builds those that need more than plain
 * deserialization. The `Create()` methods read one JSON entry, replace a missing one with a
 * default object, and then set the fields that have no key. `DynamicMinesSettings` instead wraps
 * objects taken from the sign-in result and supplies fallbacks when they are null.
 * `TrackedMapSettings` reads its limit through a small helper type.
 */
#include "model/settings/MapSettings.h"

#include "base/Register.h"
#include "model/map/DynamicMinesConfiguration.h"
#include "model/player/Resources.h"
#include "model/settings/SignInResultDto.h"

namespace vantrel {

// Keys need to be unique only within one type. For example, `sa` means `ScheduledAttackEnabled`
// here but `SeparateDefenceAttackTroops` in `UnitSettings`, so don't move a key between types
// without checking for a clash.
VANTREL_TYPE(CooperativeAttackSettings, Object,
    FIELD(Enabled, "e"),
    FIELD(MaximumSupportUsersNumber, "s"),
    FIELD(DisableSectorAttacks, "d"),
    FIELD(ScheduledAttackEnabled, "sa"))

VANTREL_TYPE(UnitSettings, Object,
    FIELD(BunkerEnabled, "e"),
    FIELD(MinesEnabled, "i"),
    FIELD(BunkerLimitsRobbery, "b"),
    FIELD(UserDailyRobberyLimit, "r"),
    FIELD(UserDailyRobberyLimitWithFutureCityEnabled, "rf"),
    FIELD(DailyIncomingLimitEnabled, "d"),
    FIELD(DailyIncomingMoneyLimit, "m"),
    FIELD(DailyIncomingUraniumLimit, "u"),
    FIELD(DailyIncomingTitaniteLimit, "t"),
    FIELD(DailyIncomingDrawingsLimit, "p"),
    FIELD(MaximumAttackConsumption, "a"),
    FIELD(MaximumCooperativeAttackConsumption, "g"),
    FIELD(CooperativeAttack, "c"),
    FIELD(NoviceProtectionEnabled, "n"),
    FIELD(NoviceAttackLimitsEnabled, "na"),
    FIELD(EnableLevelLimitationsForMines, "l"),
    FIELD(MaximumTowerLevelsAttackConsumption, "w"),
    FIELD(MaximumCityLevelsAttackConsumption, "ac"),
    FIELD(MaximumMissileStrikeCapacity, "s"),
    FIELD(UserResourcesFlowLimit, "o"),
    FIELD(GemsEnabled, "q"),
    FIELD(InitialGemCount, "f"),
    FIELD(InitialGemSlots, "os"),
    FIELD(LowLevelGemsExtractEnabled, "h"),
    FIELD(LowGemsExtractLevel, "lg"),
    FIELD(MovingUnitCountLimit, "j"),
    FIELD(FastMovingBoost, "y"),
    FIELD(TradingUnitCancellationEnabled, "tc"),
    FIELD(TradingCancellationForItemOnly, "zk"),
    FIELD(MinutesMovingToRaidLocation, "mr"),
    FIELD(MinutesMovingToFirstRaidLocation, "ms"),
    FIELD(MinutesMovingFromRaidLocation, "mf"),
    FIELD(AttackConsumptionFromTechnologiesEnabled, "at"),
    FIELD(NewCaravanSpeedCalcEnabled, "nc"),
    FIELD(InstantUnitReturnPricePerHourEnabled, "ip"),
    FIELD(SeparateDefenceAttackTroops, "sa"),
    FIELD(NonAllianceUsersReinforcementsLimit, "nr"),
    FIELD(MinutesMovingToMonster, "gm"),
    FIELD(_reconMovingBoost, "v"),
    FIELD(_troopsMovingBoost, "z"),
    FIELD(_dynamicMineMovingBoost, "db"),
    FIELD(SectorTrapsEnabled, "st"),
    FIELD(SectorTrapsPackLimit, "sp"))

VANTREL_TYPE(OccupationSettings, Object,
    FIELD(MaximumOccupiedUsers, "u"),
    FIELD(CollectionStartDelayHours, "c"),
    FIELD(MinimumCollectionPeriod, "m"),
    FIELD(MaximumCollectionPeriod, "n"),
    FIELD(OccupiedUserMiningFactor, "f"),
    FIELD(MaximumCollectedResourcesPerHour, "h"))

VANTREL_TYPE(SectorTeleportationSettings, Object,
    FIELD(Enabled, "e"),
    FIELD(InactiveDaysTimeout, "d"),
    FIELD(RegularTeleportationDelayDays, "r"),
    FIELD(RandomTeleportationDelayDays, "n"),
    FIELD(SellEnabled, "s"))

VANTREL_TYPE(SectorTeleportationV2Settings, Object,
    FIELD(Enabled, "e"),
    FIELD(RegularTeleportationDelayDays, "r"),
    FIELD(RandomTeleportationDelayDays, "d"))

VANTREL_TYPE(UserContactSettings, Object,
    FIELD(Enabled, "e"),
    FIELD(BaseCells, "b"),
    FIELD(MaxCellsLimit, "l"),
    FIELD(InteractionsCellsLimit, "il"),
    FIELD(ExpirationTime, "ex"),
    FIELD(LossesHistorySize, "h"),
    FIELD(MaxCommentSize, "c"))

Ref<UnitSettings> UnitSettings::Create(const SignInParameters& parameters) {
    // The result can be null despite the name of the method. The default object returned then
    // keeps `UnitSettings` non-null for `FeatureSettings`, with a `CancellationPeriod` of 0.
    auto settings = parameters.GetRequiredJson<UnitSettings>("us:");
    if (!settings) return New<UnitSettings>();
    // `CancellationPeriod` has no key in the registration above, so it must be set here, after the
    // entry has been read.
    settings->CancellationPeriod = TimeSpan::FromMinutes(1);
    return settings;
}

// `Enabled` has no key either: the presence of the entry is what enables the feature. The default
// object keeps it false.
Ref<OccupationSettings> OccupationSettings::Create(const SignInParameters& parameters) {
    auto settings = parameters.GetRequiredJson<OccupationSettings>("occ:");
    if (!settings) return New<OccupationSettings>();
    settings->Enabled = true;
    return settings;
}

// Both objects may be null, even if the `dynamic_mines` entry sets `Enabled`. Each getter below
// therefore checks its pointer itself.
DynamicMinesSettings::DynamicMinesSettings(const SignInResultDto& result)
    : SignInRecord(result.SignInParameters),
      _configuration(result.DynamicMinesConfiguration),
      _dynamicMinesResourcesFactors(result.DynamicMineResourcesFactors) {}
// Defined here because this file includes the full types that the `Ref` members release.
DynamicMinesSettings::~DynamicMinesSettings() = default;

// The fallback is negative because 0 is a possible delay, meaning that collection starts at once.
// Check for a negative result before adding it to a time.
double DynamicMinesSettings::GetMiningDelayHours() const {
    return _configuration ? _configuration->MiningDelayHours : -1;
}
// The stored factors are const, but the caller gets an object that it may modify. The copy keeps
// such changes out of the settings, at the cost of a new object for each call.
Ref<Resources> DynamicMinesSettings::GetDynamicMinesResourcesFactors() const {
    return _dynamicMinesResourcesFactors ? _dynamicMinesResourcesFactors->Clone() : nullptr;
}
int32_t DynamicMinesSettings::GetOccupiedMinesLimit() const {
    return _configuration ? _configuration->OccupiedMinesDefaultLimit : 0;
}
// Returns 0 without a configuration, unlike the -1 of `GetMiningDelayHours()`, so a caller can't
// tell a missing configuration from a configured 0.
double DynamicMinesSettings::GetFreeMineInactivityTimeoutHours() const {
    return _configuration ? _configuration->FreeMineInactivityTimeoutHours : 0;
}

namespace {

// Exists only to read the JSON entry, since `TrackedMapSettings` itself isn't a registered type.
class TrackedMapDto : public Object {
    VANTREL_OBJECT(TrackedMapDto)
    int32_t TrackedBlocksLimit = 0;
};
VANTREL_TYPE(TrackedMapDto, Object,
    FIELD(TrackedBlocksLimit, "l"))

}

// `Enabled` comes from the separate entry `map_tracking`. Tracking can therefore be enabled while
// the limit is still 0, if its settings are missing.
TrackedMapSettings::TrackedMapSettings(const SignInParameters& parameters) : SignInRecord(parameters) {
    if (const auto dto = GetValueJson<TrackedMapDto>("map_tracking_settings:"))
        TrackedBlocksLimit = dto->TrackedBlocksLimit;
}

}
