/*
 * Defines the kinds, sources and targets of effects, and the configuration of one effect. An
 * `EffectInfo` can refer to a periodic action, which refers to the troops to give. Sources are
 * single bits, so callers can combine them into a mask: 17 accepts `BlackMarketItem` (1) and
 * `DailyRewardProgram` (16). `All` is the sum of the eight bits, so it must grow with a new
 * source.
 */
#pragma once

#include <cstdint>
#include <optional>

#include "base/Enum.h"
#include "base/Object.h"
#include "base/Ref.h"
#include "base/TimeSpan.h"

namespace vantrel {

class Troops;

// `EffectItem.h` declares this enum ahead with `int32_t`, so the underlying type must be the same
// in both places.
VANTREL_ENUM(EffectTypeId, int32_t, None = 0, UserFullProtection = 1, UserProtectionIntelligence = 2,
             UserAutoMoveTroopsBunker = 3, SectorDefensePowerBonus = 4, LocationFullProtection = 7,
             UserAttackPowerBonus = 8, UserDefensePowerBonus = 9, DynamicMinesBonusMining = 10,
             UserBonusBattleExperience = 13, UserAttackAndDefensePowerBonus = 14, UserFakeArmy = 15,
             ResearchAcceleration = 16, ConstructionAcceleration = 17, InfantryTrainingBoost = 18,
             ArmoredTrainingBoost = 19, ArtilleryTrainingBoost = 20, AirTrainingBoost = 21,
             DragonSectorDefenceBonus = 22, BiochipConversionSpeed = 23, MoneyProduction = 24, TitaniteProduction = 25,
             UraniumProduction = 26, DragonAbilitiesResearchAcceleration = 27, DragonPoints = 28,
             DragonHitRefreshTime = 29, TroopsSpeedBoost = 30, DragonOffencePowerBoost = 31,
             DragonDefensePowerBoost = 32, TemporarySectorSkin = 33, AllResourcesProductionAcceleration = 34,
             AllTroopsTrainingSpeed = 35, CaravanSpeedBonus = 36, ItemsPowderingAcceleration = 37, ItemsDustBonus = 38,
             RobberedResourcesBonus = 39, BunkerResourceCapacityBonus = 40, ReduceCreditsConsumption = 41,
             ExperienceBonus = 42, WisdomPointsBonus = 43, InventoryItemUpgradeBonus = 44,
             TroopsCreditsConsumptionBonus = 45, InventoryItemInstantPowdering = 46,
             InventoryItemsFromInfestantionsBonus = 47, CooperativeAttackOffenceBonus = 48,
             TroopsTierBattleExperienceInfantry = 51, TroopsTierBattleExperienceArmoured = 52,
             TroopsTierBattleExperienceArtillery = 53, TroopsTierBattleExperienceAerospace = 54, GeneralXPBoost = 55,
             UnlimitedSectorTeleport = 60, ExternalSlotsUnitSpeed = 61, ExternalSlotsRobberyResult = 62,
             AdditionalExternalSlots = 63, PriotirisedRobberyResource = 73, AdditionalRobberies = 74,
             BunkerTroopsCapacity = 125, UraniumMiningBoost = 1013, TitaniteMiningBoost = 1014, MoneyMiningBoost = 1015,
             MoneyConsumptionReduce = 1016, FuturePlasmaMiningBoost = 1017)

VANTREL_FLAGS(EffectSource, int32_t, BlackMarketItem = 1, Dragon = 2, TemporarySector = 4, GiftPointsProgram = 8,
              DailyRewardProgram = 16, UserPrize = 32, ServerBoost = 64, Subscription = 128, All = 255)

VANTREL_FLAGS(EffectTargetTypeId, int32_t, None = 0, User = 1, MineLocation = 2, Tower = 4, FriendUser = 8,
              EnemyUser = 16)

VANTREL_ENUM(TroopsActionTypeId, int32_t, Give = 1)

class EffectPeriodicActionTroops : public Object {
    // The event that gives the troops accepts only `Give` and throws for other values. This
    // includes the initial value 0, which has no name in the enum.
    VANTREL_OBJECT(EffectPeriodicActionTroops)
    TroopsActionTypeId ActionTypeId{};
    // The field hides the type of the same name, so the type needs `vantrel::` here.
    Ref<const vantrel::Troops> Troops;
};

// After each action, the next one is due at the event's time plus `Period`. With a period of 2
// hours, a first action at 10:00 and an end at 13:00, troops come at 10:00 and 12:00. The next
// time, 14:00, is after the end.
class EffectPeriodicActionInfo : public Object {
    VANTREL_OBJECT(EffectPeriodicActionInfo)
    TimeSpan Period;
    Ref<const EffectPeriodicActionTroops> TroopsAction;

    /// Returns true if both objects have an equal `Period` and refer to the same `TroopsAction` object. So two actions
    /// that give equal troops are still different if they were loaded separately.
    bool Equals(const Object& other) const override;
    int32_t GetHashCode() const override;
};

/// The configuration of an effect that items and prizes give.
class EffectInfo : public Object {
    VANTREL_OBJECT(EffectInfo)
    EffectTypeId TypeId{};
    double TimeSeconds = 0;
    std::optional<double> Power;
    bool AutoRemove = false;
    EffectTargetTypeId TargetType{};
    Ref<const EffectPeriodicActionInfo> PeriodicAction;
    std::optional<int32_t> ActivationInRowLimit;
    std::optional<vantrel::EffectSource> EffectSource;
    // If the value is 2 and one similar effect is running, a new effect doesn't replace it. If two
    // are running, the new effect overwrites the second.
    std::optional<int32_t> ParallelUsage;  // how many effects of this kind can run at the same time; 1 if not set
    std::optional<int32_t> RequiredMinUserLevel;
};

}
