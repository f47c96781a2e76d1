#include "model/market/UserClanPurchaseData.h"

#include "base/Register.h"
#include "model/market/BlackMarketItemId.h"
#include "model/player/UserPrize.h"

namespace vantrel {

VANTREL_TYPE(GachaChestItem, Object, "Assets.Core.Model.Gameplay.ClanPurchase.Data.GachaChestItem",
    FIELD(Id, "n"),
    FIELD(GachaChestId, "a"),
    FIELD(Reward, "p"))

VANTREL_TYPE(UserClanPurchaseData, Object, "Assets.Core.Model.Gameplay.ClanPurchase.Data.UserClanPurchaseData",
    FIELD(LastReceivedGachaChestIndex, "i"),
    FIELD(LastGachaChestItemId, "l"),
    FIELD(ExpiredGachaChests, "e"))

}
