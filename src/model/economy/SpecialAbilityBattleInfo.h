#pragma once

#include <cstdint>

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

enum class SpecialAbilityTypeId : int32_t;

/// What a special ability of future troops does in a battle.
class SpecialAbilityBattleInfo : public Object {
    VANTREL_OBJECT(SpecialAbilityBattleInfo)
    vantrel::SpecialAbilityTypeId SpecialAbilityTypeId{};
    bool AbilityActive = false;  // it works this time
    double AbilityPower = 0;
    double Probability = 0;
    List<int32_t> AffectedTroopsTypeIds;
};

}
