/*
 * Describes dragon abilities as configuration shared between players. AbilityType holds what is
 * the same at each level, and its level records hold the research time, prices and bonus. A
 * player's own level is not stored here: DragonWrapper combines it with these types to find prices
 * and requirements. Nested configuration is referenced as const, so code that wants to modify a
 * price works on a Clone.
 */
#pragma once

#include <cstdint>
#include <optional>

#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"
#include "model/config/LeveledTypeInfo.h"

namespace vantrel {

class DragonResources;
class LocalizedText;
class Resources;
class Troops;

VANTREL_ENUM(AbilityEffectTypeId, int32_t, None = 0, SlotOpen = 1, ResearchAcceleration = 2,
             ConstructionAcceleration = 3, InfantryTrainingBoost = 4, ArmoredTrainingBoost = 5,
             ArtilleryTrainingBoost = 6, AirTrainingBoost = 7, SectorDefenceBonus = 8, BiochipConversionSpeed = 9,
             MoneyProduction = 10, TitaniteProduction = 11, UraniumProduction = 12, AbilitiesResearchAcceleration = 13,
             Points = 14, HitRefreshTime = 15, TroopsInstantly = 16, MoneyInstantly = 17, TitaniteInstantly = 18,
             UraniumInstantly = 19, TroopsSpeedBoost = 20, OffencePowerBoost = 21, DefencePowerBoost = 22)

VANTREL_ENUM(AbilityGroupId, int32_t, None = 0, Simple = 1, Vip = 2, Dragon = 3, Slot = 4)

VANTREL_ENUM(AbilityTreeId, int32_t, Tree1 = 1, Tree2 = 2)

class RequiredAbility : public Object {
    VANTREL_OBJECT(RequiredAbility)
    int32_t AbilityTypeId = 0;
    // The lowest level that satisfies the requirement: with 3 here, an ability at level 2 still
    // blocks the research and one at level 3 doesn't.
    int32_t RequiredLevel = 0;

    RequiredAbility() = default;
    RequiredAbility(int32_t abilityTypeId, int32_t requiredLevel)
        : AbilityTypeId(abilityTypeId), RequiredLevel(requiredLevel) {}
};

class AbilityImprovementPrice : public Object {
    VANTREL_OBJECT(AbilityImprovementPrice)
    double DragonPoints = 0;
    // The namespace is spelled out because the field has the same name as its class and hides it
    // inside this type.
    Ref<vantrel::Resources> Resources;
    Ref<vantrel::DragonResources> DragonResources;

    /// Returns a deep copy.
    Ref<AbilityImprovementPrice> Clone() const;
};

class AbilityBonus : public Object {
    VANTREL_OBJECT(AbilityBonus)
    int64_t Experience = 0;
    double EffectValue = 0;
    Ref<const vantrel::Troops> Troops;
};

class AbilityTypeLevelInfo : public Object {
    VANTREL_OBJECT(AbilityTypeLevelInfo)
    double ImprovementSeconds = 0;
    // The price of reaching this level, not of leaving it: an ability at level 2 is upgraded for
    // the price in the record of level 3. ActivationPrice, in contrast, is read from the record of
    // the current level.
    Ref<const AbilityImprovementPrice> ImprovementPrice;
    Ref<const DragonResources> ActivationPrice;
    Ref<const AbilityBonus> Bonus;
};

/// An ability of the dragon.
class AbilityType : public Object, public LeveledTypeInfo<AbilityTypeLevelInfo> {
    // The registered field LevelInfos is inherited from LeveledTypeInfo.
    VANTREL_OBJECT(AbilityType)
    int32_t Id = 0;
    Ref<const LocalizedText> Name;
    Ref<const LocalizedText> Description;
    List<Ref<const RequiredAbility>> RequiredAbilities;
    AbilityEffectTypeId EffectTypeId{};
    AbilityGroupId GroupId{};
    AbilityTreeId TreeId{};
    std::optional<int32_t> HidesByAbilityId;  // the ability that replaces this one as soon as it is researched
};

}
