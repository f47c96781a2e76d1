/*
 * Registers gacha chest items, and the player data that lists them, under short keys. Includes the
 * types that the header only declares.
 */
#include "model/market/UserClanPurchaseData.h"

#include "base/Register.h"
#include "model/market/BlackMarketItemId.h"
#include "model/player/UserPrize.h"

namespace vantrel {

VANTREL_TYPE(GachaChestItem, Object,
    FIELD(Id, "n"),
    FIELD(GachaChestId, "a"),
    FIELD(Reward, "p"))

VANTREL_TYPE(UserClanPurchaseData, Object,
    FIELD(LastReceivedGachaChestIndex, "i"),
    FIELD(LastGachaChestItemId, "l"),
    FIELD(ExpiredGachaChests, "e"))

}
