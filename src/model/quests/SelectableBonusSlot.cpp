/*
 * Registers the reward choice for serialization, including UserPrize because the header only
 * declares it.
 */
#include "model/quests/SelectableBonusSlot.h"

#include "base/Register.h"
#include "model/player/UserPrize.h"

namespace vantrel {

VANTREL_TYPE(SelectableBonusSlot, Object,
    FIELD(IsDynamic, "d"),
    FIELD(Bonuses, "l"),
    FIELD(SkipStrategyUnitsCalc, "s"))

}
