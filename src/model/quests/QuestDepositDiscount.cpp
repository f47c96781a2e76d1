/*
 * Maps the fields of a discounted offer to short keys and works out the discount from its two
 * prices.
 */
#include "model/quests/QuestDepositDiscount.h"

#include "base/Number.h"
#include "base/Register.h"
#include "model/player/DepositType.h"

namespace vantrel {

VANTREL_TYPE(QuestDepositDiscount, Object,
    FIELD(Type, "t"),
    FIELD(AmountOld, "o"),
    FIELD(AmountNew, "n"),
    FIELD(GoldMoney, "g"),
    FIELD(GoldMoneyBonus, "b"),
    FIELD(ItemId, "u"),
    FIELD(ReferenceName, "r"),
    FIELD(DepositFlag, "d"),
    FIELD(PriceId, "q"),
    FIELD(PriceRefId, "s"),
    FIELD(Currency, "c"))

int32_t QuestDepositDiscount::DiscountPercent() const {
    // A drop from 20 to 15 gives 5 / 20 * 100 = 25.
    return ToInt32((AmountOld - AmountNew) / AmountOld * 100);
}

}
