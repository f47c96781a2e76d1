#pragma once

#include <cstdint>

#include "base/Enum.h"
#include "base/Dictionary.h"
#include "base/Object.h"

namespace vantrel {

class LocalizedText;

VANTREL_ENUM(AllianceEffectApplyingType, int32_t, Buff = 0, Debuff = 1)

VANTREL_ENUM(AllianceEffectBonusType, int32_t, AirAttack = 1, ArtilleryAttack = 2, AirDefence = 3, ArtilleryDefence = 4,
             MovementSpeed = 5, BattleExperienceBonus = 6, ExtraDailyRobberies = 7, InfluencePoints = 8,
             ResourcesTUProductionBoost = 9, ResourcesMProductionBoost = 10)

class AllianceTacticsEffectType : public Object {
    VANTREL_OBJECT(AllianceTacticsEffectType)
    int64_t Id = 0;
    AllianceEffectApplyingType ApplyingType{};
    AllianceEffectBonusType BonusType{};
    int32_t Value = 0;
    Ref<const LocalizedText> Name;

    /// Returns true if both types have the same effect, even if their ids or names are different.
    bool Equals(const Object& other) const override;
    int32_t GetHashCode() const override;
};

class AllianceTacticsStaticData : public Object {
    VANTREL_OBJECT(AllianceTacticsStaticData)
    int32_t AllianceBuffsTotal = 0;
    int32_t AllianceDebuffsTotal = 0;
    int32_t BuffsOfSameTypeTotal = 0;
    int32_t DebuffsOfSameTypeTotal = 0;
    List<Ref<const AllianceTacticsEffectType>> AllianceEffectTypes;

    /// Creates the dictionary for EffectTypesById(). `StaticData` calls this when the configuration becomes the current
    /// one.
    void Cache();

    const Dictionary<int64_t, Ref<const AllianceTacticsEffectType>>& EffectTypesById() const {
        return _effectTypesById;
    }

private:
    Dictionary<int64_t, Ref<const AllianceTacticsEffectType>> _effectTypesById;
};

}
