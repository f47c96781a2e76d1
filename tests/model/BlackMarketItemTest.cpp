/*
 * Checks how a market item derives its type from the data it carries, and how it reads its price
 * and name.
 */
#include "model/market/BlackMarketItem.h"

#include "model/market/BlackMarketItemTypeId.h"
#include "model/player/Resources.h"
#include "support/FromNames.h"

namespace vantrel {
namespace {

TEST(BlackMarketItem, IsOfTheTypeOfItsFirstPart) {
    using Type = BlackMarketItemTypeId;
    // Several rows hold more than one part, so they fix which part wins. Resources come before
    // their boost, and a key comes before an item unless IsComplex makes it a chest. The layers 0
    // and 1 turn additional locations into a refresh, and Id 800 has a type of its own although it
    // has no data.
    const std::pair<const char*, Type> cases[] = {
        {R"({"ResourcesData":{},"ResourcesBoostData":{}})", Type::ResourceItems},
        {R"({"RaidLocationsBonusData":[]})", Type::AdditionalRaidLocationsItems},
        {R"({"RaidLocationsBonusData":[{"Layer":0},{"Layer":1}]})", Type::RefreshFutureInfestationsItems},
        {R"({"Id":800})", Type::SlotActivatorItems},
        {R"({"BoostData":{"ApplicableForTroops":true}})", Type::TroopsHiringBoostItems},
        {R"({"BoostData":{}})", Type::BoostItems},
        {R"({"IsComplex":true,"InventoryKeyData":{},"InventoryItemData":{}})", Type::InventoryChestItems},
        {R"({"InventoryKeyData":{},"InventoryItemData":{}})", Type::InventoryKeyItems},
        {R"({"GeneralReviveBoostData":{}})", Type::GeneralUnfreezeItems},
        {R"({"Id":5})", Type::ItemsWithoutData},
    };
    for (const auto& [json, type] : cases)
        EXPECT_EQ(FromNames<BlackMarketItem>(json)->ItemTypeId(), type) << json;
}

TEST(BlackMarketItem, ReadsItsPrice) {
    const auto item = FromNames<BlackMarketItem>(
        R"({"Id":5,"Name":{"Value":"Chest"},"_price":{"GoldMoney":3},"SaleProhibited":true})");
    // The price is stored under _price and read through OriginalPrice(). SaleProhibited forbids
    // the purchase even though a price is set.
    EXPECT_EQ(item->OriginalPrice()->GoldMoney, 3);
    EXPECT_FALSE(item->CanBePurchased());
    EXPECT_EQ(item->ToString(), "5: Chest");
}

}
}
