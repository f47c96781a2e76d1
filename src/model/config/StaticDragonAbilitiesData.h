#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/Object.h"

namespace vantrel {

class AbilityType;
class Resources;
class TreeElement;

class StaticDragonAbilitiesData : public Object {
    VANTREL_OBJECT(StaticDragonAbilitiesData)
    List<Ref<const AbilityType>> AbilityTypes;
    List<Ref<const Resources>> PointsDiscardPriceByAttempt;
    Dictionary<int32_t, int32_t> AbilityPointsPerLevel;
    Dictionary<int32_t, List<int32_t>> AffectedTroopsTypesByEffect;
    List<Ref<const TreeElement>> TreeData;

    /// Creates the table that GetAbilityType() uses. `StaticData` calls this when the configuration becomes the current
    /// one.
    void Cache();

    Ref<const AbilityType> GetAbilityType(int32_t typeId) const { return _abilityTypeById.GetValueOrDefault(typeId); }

private:
    Dictionary<int32_t, Ref<const AbilityType>> _abilityTypeById;
};

}
