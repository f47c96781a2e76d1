#pragma once

#include <cstdint>

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

enum class SpecialAbilityTypeId : int32_t;

/// The effect of a special ability in a battle. Troops of the future city have such abilities.
class SpecialAbilityBattleInfo : public Object {
    VANTREL_OBJECT(SpecialAbilityBattleInfo)
    vantrel::SpecialAbilityTypeId SpecialAbilityTypeId{};
    bool AbilityActive = false;  // true if the ability works in this battle
    double AbilityPower = 0;
    double Probability = 0;
    List<int32_t> AffectedTroopsTypeIds;
};

}
