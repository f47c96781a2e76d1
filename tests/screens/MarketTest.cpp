#include "base/text/Format.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/heroes/EffectData.h"
#include "model/heroes/EffectInfo.h"
#include "model/market/BlackMarketItem.h"
#include "screens/forms/MarketStates.h"
#include "screens/market/BlackMarketItemsProvider.h"
#include "screens/market/MarketOffers.h"
#include "screens/purchase/BuyAndUseItemParamsBuilder.h"
#include "screens/purchase/ItemPurchase.h"
#include "services/text/LocalizerWrapper.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

/// Items that are alike in different ways, and a player of VIP level 2 who has some of them.
class MarketTest : public PlayerFixture {
protected:
    MarketTest() {
        const auto texts = New<LocalizerWrapper>(Culture::Of("en-US"));
        texts->Init("en");
        Localizer::Init(texts);
        Configure(
            R"("sot":[{"i":900,"si":{},"ti":{"g":0,"k":1,"lc":[{"b":{"d":[{"g":0,"d":120.7},{"g":4,"d":95.2},{"g":2,"d":140.9},{"g":6,"d":101}]}}],
            "s":{"c":10,"d":[{"t":1,"b":5}]}}}],"bk":{"a":[{"t":900,"m":1,"c":5,"p":{"g":10}}],"i":[
            {"i":11,"p":{"g":10},"ed":{"e":15,"d":3600,"p":200}}, {"i":12,"p":{"g":10},"ed":{"e":15,"d":3600,"p":-50}}, {"i":13,"ed":{"e":15,"d":3600,"p":200}},
            {"i":21,"p":{"g":5},"a":{"d":86400,"l":1,"h":3}}, {"i":22,"p":{"g":9},"a":{"d":86400,"l":8,"h":9}},
            {"i":31,"p":{"g":5},"b":{"d":600,"f":-1}}, {"i":32,"p":{"g":9},"b":{"d":600,"f":1}}, {"i":33,"b":{"d":600,"f":-1}},
            {"i":41,"p":{"t":3},"dp":{"a":5}}, {"i":42,"p":{"g":3},"sp":1,"dp":{"a":5}},
            {"i":1500,"p":{"g":3},"d":{}}, {"i":2020,"p":{"g":5},"r":{"r":{"u":100}}}, {"i":2700,"p":{"g":3},"ia":1,"k":{"t":1,"c":2}},
            {"i":2910,"p":{"g":3},"k":{"t":1,"c":2}}, {"i":3000,"p":{"g":3},"lu":{"p":5}}]})");
        SignIn(R"({"t":60000500,"a":{"r":{}},"cd":{},"td":{"r":{}},"sd":{"s":{}},"wd":{},"ad":{},"sk":{},"vd":{"l":2},
            "bm":{"bmi":{"11":{"c":2},"12":{"c":1},"13":{"c":4},"21":{"c":2},"22":{"c":1},"31":{"c":1},"33":{"c":2},"1500":{"c":1}}}})");
    }
    ~MarketTest() override { Localizer::Init(nullptr); }
};

TEST_F(MarketTest, EachItemStandsWhereThePlayerCanUseIt) {
    using enum Categories;
    using enum MarketView;
    const struct {
        Categories Category;
        MarketView View;
        const char* Items;  // with how many he has
    } cases[] = {
        {FakeArmy, BuyableItems, "11:6 12:1"},  // what does the same counts together
        {FakeArmy, OwnItemsOnly, "11:6 12:1"},
        {VipActivators, BuyableItems, "21:3"},  // for his level
        {VipActivators, OwnItemsOnly, "21:3"},
        {Boosts, BuyableItems, "31:3"},
        {Boosts, OwnItemsOnly, "31:3"},
        {FutureBoosts, BuyableItems, ""},  // he has no city there
        {DustItems, BuyableItems, "41:0"},
        {UpgradeItems, BuyableItems, "2700:0"},
        {VipItems, BuyableItems, ""},
        {VipItems, OwnItemsOnly, "1500:1"},
    };
    const auto user = AppModel::ReadUser();
    for (const auto& [category, view, expected] : cases) {
        const auto items = BlackMarketItemsProvider::GetItems(user, category, view);
        EXPECT_EQ(String::Join(" ", items.Select([](const MarketStock& stock) {
                      return Format("{0}:{1}", stock.Item->Id, stock.Count);
                  })),
                  expected)
            << ToString(category).View() << " " << ToString(view).View();
    }
}

TEST_F(MarketTest, VipTimeIsntSoldForLater) {
    const auto offer = MarketOffers::Get(AppModel::ReadUser(), Categories::VipActivators, MarketView::BuyableItems)[0];
    EXPECT_FALSE(offer.Buy);
    EXPECT_TRUE(offer.BuyAndUse);
}

TEST_F(MarketTest, AStrategistIsStrongerWithTheTroopsThatHeLeads) {
    EXPECT_EQ(
        MarketOffers::Get(AppModel::ReadUser(), Categories::StrategyTroops, MarketView::BuyableItems)[0].Description,
        "Defence 95–190");
}

TEST_F(MarketTest, WhoWantsASmallerArmyIsOfferedNoLargerOne) {
    const std::pair<int32_t, const char*> cases[] = {{11, "11 13"}, {12, "12"}};
    for (const auto& [running, expected] : cases) {
        const auto state = BuyAndUseItemParamsBuilder::Build(EffectTypeId::UserFakeArmy, {}, running);
        EXPECT_EQ(String::Join(" ", state->Items.Select([](const auto& item) { return Format("{0}", item->Id); })),
                  expected);
    }
}

TEST_F(MarketTest, WhatASkinBringsIsNotAmongTheEffectsThatRun) {
    AppModel::EditUser().RawGameData()->EffectData = JsonMain::FromJsonStr<EffectData>(
        R"({"s":[{"z":5,"t":4,"s":4,"a":{"d":60009000}},{"z":5,"t":33,"s":4,"a":{"d":60009000}}]})");
    EXPECT_EQ(MarketOffers::CountActive(AppModel::ReadUser()), 1);
}

TEST_F(MarketTest, NoItemIsUsedUpForNothing) {
    const std::pair<int32_t, ItemUse> cases[] = {
        {11, ItemUse::Single},     {21, ItemUse::WhenBought},   {31, ItemUse::Elsewhere}, {1500, ItemUse::Elsewhere},
        {2020, ItemUse::Together}, {2700, ItemUse::WhenBought}, {3000, ItemUse::Single}};
    for (const auto& [id, use] : cases)
        EXPECT_EQ(ItemPurchase::UseOf(*StaticData::Current()->BlackMarketData->GetType(id)), use) << id;
}

}
}
