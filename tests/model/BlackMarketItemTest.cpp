#include "model/market/BlackMarketItem.h"

#include "json/JsonMain.h"
#include "model/market/BlackMarketItemTypeId.h"
#include "model/player/Resources.h"

namespace vantrel {
namespace {

TEST(BlackMarketItem, IsOfTheTypeOfItsFirstPart) {
    using Type = BlackMarketItemTypeId;
    const std::pair<const char*, Type> cases[] = {
        {R"({"r":{},"n":{}})", Type::ResourceItems},
        {R"({"rl":[]})", Type::AdditionalRaidLocationsItems},
        {R"({"rl":[{"l":0},{"l":1}]})", Type::RefreshFutureInfestationsItems},
        {R"({"i":800})", Type::SlotActivatorItems},
        {R"({"b":{"t":true}})", Type::TroopsHiringBoostItems},
        {R"({"b":{}})", Type::BoostItems},
        {R"({"j":true,"e":{},"y":{}})", Type::InventoryChestItems},
        {R"({"e":{},"y":{}})", Type::InventoryKeyItems},
        {R"({"gb":{}})", Type::GeneralUnfreezeItems},
        {R"({"i":5})", Type::ItemsWithoutData},
    };
    for (const auto& [json, type] : cases)
        EXPECT_EQ(JsonMain::FromJsonStr<BlackMarketItem>(String(json))->ItemTypeId(), type) << json;
}

TEST(BlackMarketItem, ReadsItsPrice) {
    const auto item = JsonMain::FromJsonStr<BlackMarketItem>(R"({"i":5,"l":{"Value":"Chest"},"p":{"g":3},"sp":true})");
    EXPECT_EQ(item->OriginalPrice()->GoldMoney, 3);
    EXPECT_FALSE(item->CanBePurchased());
    EXPECT_EQ(item->ToString(), "5: Chest");
}

}
}
