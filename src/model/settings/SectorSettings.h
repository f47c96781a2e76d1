#pragma once

#include "services/settings/SignInParameters.h"

namespace vantrel {

// Settings for the player's base.

/// The storage of mines, from which the player collects resources. The server sends the settings as
/// "local_storage:0.5;10". Here, half of the production goes to the storage, and the player can collect every 10
/// minutes.
class LocalStorageSettings : public Object {
public:
    LocalStorageSettings() = default;
    /// Throws if the server has sent the settings in another format. `Enabled` stays false if the server hasn't sent
    /// any.
    explicit LocalStorageSettings(const SignInParameters& parameters);

    bool Enabled = false;
    double LocalStorageFactor = 0;
    double MinimumCollectionIntervalMinutes = 0;
};

class TechnologySettings : public SignInRecord {
public:
    using SignInRecord::SignInRecord;

    bool TechnologyResearchAccelerationDisabled = Has("research_technology_acceleration_disabled");
    bool TechnologyDoubleQueueEnabled = Has("technology_double_queue_enabled");
    bool TechnologyTroops32LevelsEnabled = Has("tech_32_levels_for_troops");
};

class HospitalSettings : public SignInRecord {
public:
    using SignInRecord::SignInRecord;

    bool Enabled = Has("hospital_enabled");
    bool HealingEnabled = Has("hospital_healing_enabled");
    bool MoveFreeToPaidOnLossesExpire = Has("hospital_moveFreeToPaidOnLossesExpire");
    double HealingTimePercents = GetValue("hospital_HealingTimePercents", 0.0);
    double HealingTimePercentsInfantry = GetValue("hospital_HealingTimePercentsInfantry", 0.0);
    double HealingPricePercents = GetValue("hospital_HealingPricePercents", 0.0);
    double HealingInstantPricePercents = GetValue("hospital_HealingInstantPricePercents", 0.0);
    int32_t MaxHealingQueueSize = GetValue("hospital_MaxHealingQueueSize", 0);
    double MassacreLossesMainPercents = GetValue("massacre_losses_main_percents", 0.0);
    double MassacreLossesDaysLimit = GetValue("massacre_losses_days_limit", 0.0);
    double InsuranceStaticDiscountPercent = GetValue("insurance_discount_percent", 0.0);

    double GetMassacreLossesPaidPercents() const noexcept {
        return MassacreLossesMainPercents < 100 ? 100 - MassacreLossesMainPercents : 0;
    }
};

class ResourcesSettings : public SignInRecord {
public:
    using SignInRecord::SignInRecord;

    bool BiochipsEnabled = Has("bioreactor_enabled");
    bool IncomingLimitDisabled = Has("resources_incoming_limit_disabled");
};

class TroopsLevelSettings : public SignInRecord {
public:
    using SignInRecord::SignInRecord;

    bool Enabled = Has("troops_levels_enabled");
    bool TroopsCrossKindPointsApplyEnabled = Has("troops_cross_kind_points_apply_enabled");
};

class ExternalBuildingsSettings : public Object {
    VANTREL_OBJECT(ExternalBuildingsSettings)
    bool Enabled = false;
    bool SecondBuildingsPackEnabled = false;
    double UpgradeBoostScrewsPricePerMinute = 0;
    List<int32_t> MaxScrewsByCommandCenterLevel;
};

/// Settings for outposts and their slots on the world map.
class ExternalSlotsSettings : public Object {
    VANTREL_OBJECT(ExternalSlotsSettings)
    bool Enabled = false;
    List<int32_t> SlotUnlockLevels;
    double SecondsMovingToSlot = 0;
    /// Not null if `Enabled` is true.
    Ref<ExternalBuildingsSettings> BuildingsSettings;
    bool ExternalBuildingInstantEnabled = false;
    int32_t AdditionalSlotsCountLimit = 0;

    static Ref<ExternalSlotsSettings> Create(const SignInParameters& parameters);

    int32_t BaseSlotsCountLimit() const { return SlotUnlockLevels ? SlotUnlockLevels.Count() : 0; }
    /// Returns how many slots for outposts a player can have, including those that a black market item adds.
    int32_t TotalSlotsCountLimit() const;
    bool BuildingsEnabled() const { return Enabled && BuildingsSettings->Enabled; }
};

class DefenseCenterSettings : public Object {
    VANTREL_OBJECT(DefenseCenterSettings)
    bool Enabled = false;
    int32_t RequiredUserLevel = 0;
};

class FutureCitySettings : public Object {
    VANTREL_OBJECT(FutureCitySettings)
    bool Enabled = false;
    int32_t RequiredRaidLocationMaxWonLevel = 0;
    int32_t RequiredUserLevel = 0;
    bool FutureLocationRefreshItemEnabled = false;
    /// The server sends this value separately from the other settings of this class.
    int32_t FutureLossesResurrectionPercents = 0;

    static Ref<FutureCitySettings> Create(const SignInParameters& parameters);
};

}
