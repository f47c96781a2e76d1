/*
 * Holds the player's expired gacha chests with their rewards, next to the last recorded chest
 * index and item id.
 */
#pragma once

#include <cstdint>

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class UserPrize;
enum class BlackMarketItemId : int32_t;

class GachaChestItem : public Object {
    VANTREL_OBJECT(GachaChestItem)
    int32_t Id = 0;
    // Starts as 0, since the enumerators aren't known in this header.
    BlackMarketItemId GachaChestId{};
    Ref<UserPrize> Reward;
};

class UserClanPurchaseData : public Object {
    VANTREL_OBJECT(UserClanPurchaseData)
    int32_t LastReceivedGachaChestIndex = 0;
    int32_t LastGachaChestItemId = 0;
    List<Ref<GachaChestItem>> ExpiredGachaChests;  // include the rewards that the player has missed
};

}
