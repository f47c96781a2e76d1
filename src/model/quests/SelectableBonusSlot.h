#pragma once

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class UserPrize;

/// A set of rewards from which the player selects one.
class SelectableBonusSlot : public Object {
    VANTREL_OBJECT(SelectableBonusSlot)
    bool IsDynamic = false;
    List<Ref<UserPrize>> Bonuses;
    bool SkipStrategyUnitsCalc = false;
};

}
