#pragma once

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class UserPrize;

/// A choice between several rewards. The player selects one of them.
class SelectableBonusSlot : public Object {
    VANTREL_OBJECT(SelectableBonusSlot)
    bool IsDynamic = false;
    List<Ref<UserPrize>> Bonuses;
    bool SkipStrategyUnitsCalc = false;
};

}
