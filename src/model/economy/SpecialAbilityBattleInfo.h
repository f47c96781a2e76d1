#pragma once

#include <cstdint>

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

enum class SpecialAbilityTypeId : int32_t;

/// A special ability of troops, and what it does in one battle. Only the troops of the future city have such abilities.
/// The future city is the second part of the player's base.
class SpecialAbilityBattleInfo : public Object {
    VANTREL_OBJECT(SpecialAbilityBattleInfo)
    vantrel::SpecialAbilityTypeId SpecialAbilityTypeId{};
    bool AbilityActive = false;  // true if the ability works in this battle
    double AbilityPower = 0;
    double Probability = 0;
    List<int32_t> AffectedTroopsTypeIds;
};

}
