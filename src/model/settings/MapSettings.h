#pragma once

#include "base/TimeSpan.h"
#include "services/settings/SignInParameters.h"

namespace vantrel {

class DynamicMinesConfiguration;
class Resources;
class SignInResultDto;

// Settings for the world map and the units on it.

class CooperativeAttackSettings : public Object {
    VANTREL_OBJECT(CooperativeAttackSettings)
    bool Enabled = false;
    int32_t MaximumSupportUsersNumber = 0;
    bool DisableSectorAttacks = false;
    bool ScheduledAttackEnabled = false;
};

class UnitSettings : public Object {
    VANTREL_OBJECT(UnitSettings)
    bool BunkerEnabled = false;
    bool MinesEnabled = false;
    bool BunkerLimitsRobbery = false;
    double UserDailyRobberyLimit = 0;
    double UserDailyRobberyLimitWithFutureCityEnabled = 0;
    bool DailyIncomingLimitEnabled = false;
    int64_t DailyIncomingMoneyLimit = 0;
    int64_t DailyIncomingUraniumLimit = 0;
    int64_t DailyIncomingTitaniteLimit = 0;
    int32_t DailyIncomingDrawingsLimit = 0;
    int32_t MaximumAttackConsumption = 0;
    int32_t MaximumCooperativeAttackConsumption = 0;
    Ref<CooperativeAttackSettings> CooperativeAttack;
    bool NoviceProtectionEnabled = false;
    bool NoviceAttackLimitsEnabled = false;
    bool EnableLevelLimitationsForMines = false;
    List<int64_t> MaximumTowerLevelsAttackConsumption;
    List<int64_t> MaximumCityLevelsAttackConsumption;
    int64_t MaximumMissileStrikeCapacity = 0;
    double UserResourcesFlowLimit = 0;
    bool GemsEnabled = false;
    int32_t InitialGemCount = 0;
    List<int32_t> InitialGemSlots;
    bool LowLevelGemsExtractEnabled = false;
    int32_t LowGemsExtractLevel = 0;
    bool MovingUnitCountLimit = false;
    int32_t FastMovingBoost = 0;
    bool TradingUnitCancellationEnabled = false;
    bool TradingCancellationForItemOnly = false;
    std::optional<int32_t> MinutesMovingToRaidLocation;
    std::optional<double> MinutesMovingToFirstRaidLocation;
    std::optional<double> MinutesMovingFromRaidLocation;
    bool AttackConsumptionFromTechnologiesEnabled = false;
    bool NewCaravanSpeedCalcEnabled = false;
    bool InstantUnitReturnPricePerHourEnabled = false;
    bool SeparateDefenceAttackTroops = false;
    bool NonAllianceUsersReinforcementsLimit = false;
    double MinutesMovingToMonster = 0;
    bool SectorTrapsEnabled = false;
    int32_t SectorTrapsPackLimit = 0;
    /// The player can call a unit back for free until this time has passed since its departure. After that, the player
    /// needs an item. The time is one minute, or 0 if the server has sent no settings for units.
    TimeSpan CancellationPeriod;

    static Ref<UnitSettings> Create(const SignInParameters& parameters);

    int32_t ReconMovingBoost() const noexcept { return _reconMovingBoost.value_or(1); }
    int32_t TroopsMovingBoost() const noexcept { return _troopsMovingBoost.value_or(1); }
    int32_t DynamicMovingBoost() const noexcept { return _dynamicMineMovingBoost.value_or(1); }

private:
    std::optional<int32_t> _reconMovingBoost;
    std::optional<int32_t> _troopsMovingBoost;
    std::optional<int32_t> _dynamicMineMovingBoost;
};

/// Settings for the occupation of bases. A player can occupy the bases of other players and collect a part of their
/// production.
class OccupationSettings : public Object {
    VANTREL_OBJECT(OccupationSettings)
    /// True if the server has sent these settings. Otherwise all limits are 0.
    bool Enabled = false;
    int64_t MaximumOccupiedUsers = 0;
    double CollectionStartDelayHours = 0;
    double MinimumCollectionPeriod = 0;
    double MaximumCollectionPeriod = 0;
    double OccupiedUserMiningFactor = 0;
    double MaximumCollectedResourcesPerHour = 0;

    static Ref<OccupationSettings> Create(const SignInParameters& parameters);
};

class SectorTeleportationSettings : public Object {
    VANTREL_OBJECT(SectorTeleportationSettings)
    bool Enabled = false;
    double InactiveDaysTimeout = 0;
    double RegularTeleportationDelayDays = 0;
    double RandomTeleportationDelayDays = 0;
    bool SellEnabled = false;
};

class SectorTeleportationV2Settings : public Object {
    VANTREL_OBJECT(SectorTeleportationV2Settings)
    bool Enabled = false;
    double RegularTeleportationDelayDays = 0;
    double RandomTeleportationDelayDays = 0;
};

/// Settings for dynamic mines. These mines appear and disappear on the map. Troops that occupy such a mine collect its
/// resources and carry them home.
class DynamicMinesSettings : public SignInRecord {
public:
    explicit DynamicMinesSettings(const SignInResultDto& result);
    ~DynamicMinesSettings() override;

    bool Enabled = Has("dynamic_mines");

    /// Returns how many hours the troops must occupy a mine before they begin to collect resources. Returns -1 if the
    /// server has sent no configuration for dynamic mines.
    double GetMiningDelayHours() const;
    /// Troops can carry more of some resources than of others. Returns the factor for each resource, by which their
    /// capacity is multiplied in a dynamic mine. Returns null if the server has sent no factors.
    Ref<Resources> GetDynamicMinesResourcesFactors() const;
    int32_t GetOccupiedMinesLimit() const;
    double GetFreeMineInactivityTimeoutHours() const;

private:
    Ref<const DynamicMinesConfiguration> _configuration;
    Ref<const Resources> _dynamicMinesResourcesFactors;
};

class TowersSettings : public SignInRecord {
public:
    using SignInRecord::SignInRecord;

    bool Enabled = Has("towers_enabled");
    bool TowerGuardAttacksEnabled = Has("virizid_attack_enabled");
    bool FortificationEnabled = Has("towers_fortification_enabled");
    bool DelayUpgradeEnabled = Has("towers_delay_upgrade_enabled");
    bool DefenderLimitEnabled = Has("defender_limit_enabled");
    int32_t UpdateSendingsCount = GetValue("tower_resources_sendings_count", 100);
    int32_t FortificationUpdateSendingsCount = GetValue("tower_fortification_resources_sendings_count", 20);
    bool BonusEnabled = Has("tower_bonus_enabled");
};

class TrackedMapSettings : public SignInRecord {
public:
    explicit TrackedMapSettings(const SignInParameters& parameters);

    bool Enabled = Has("map_tracking");
    int32_t TrackedBlocksLimit = 0;
};

/// Settings for the player's list of contacts, which can have comments.
class UserContactSettings : public Object {
    VANTREL_OBJECT(UserContactSettings)
    bool Enabled = false;
    int32_t BaseCells = 0;
    int32_t MaxCellsLimit = 0;
    int32_t InteractionsCellsLimit = 0;
    TimeSpan ExpirationTime;
    int32_t LossesHistorySize = 0;
    int32_t MaxCommentSize = 0;
};

}
