#pragma once

#include "services/settings/SignInParameters.h"

namespace vantrel {

// Settings for the player's base.

/// Some buildings keep a part of their production in their own storage until the player clicks the building. The player
/// gets the rest of the production without a click. These settings say how large the stored part is, and how long the
/// player must wait between two collections.
class LocalStorageSettings : public Object {
public:
    LocalStorageSettings() = default;
    /// Reads an entry like "local_storage:0.5;10": the factor and the minutes. Throws if the entry has another format.
    /// If there is no such entry, `Enabled` stays false.
    explicit LocalStorageSettings(const SignInParameters& parameters);

    bool Enabled = false;
    double LocalStorageFactor = 0;  // the stored part of the production, from 0 to 1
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
    /// Returns how many slots for outposts a player can have at most. This includes the slots that players can get for
    /// a limited time with an item from the black market, even if this player hasn't used the item.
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
    /// The percentage of lost future troops that go to the hospital, where the player can buy them back. While no
    /// special discount is running, `StaticDiscounts` also uses this number as the discount on their price, in percent.
    int32_t FutureLossesResurrectionPercents = 0;

    static Ref<FutureCitySettings> Create(const SignInParameters& parameters);
};

}
