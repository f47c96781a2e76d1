/*
 * Checks which market items a player sees, what may be done with them and what their texts say.
 * The tests share one small catalogue and one signed-in player. BlackMarketItemsProvider picks and
 * counts the items of a category, MarketOffers gives the possible actions and a description, and
 * ItemPurchase and ItemChecks judge a single item type. Expected values refer to catalogue ids and
 * owned counts, so a change to the fixture's data can alter the results of several tests.
 */
#include "base/text/Format.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/heroes/EffectData.h"
#include "model/heroes/EffectInfo.h"
#include "model/market/BlackMarketItem.h"
#include "screens/forms/MarketStates.h"
#include "screens/market/BlackMarketItemsProvider.h"
#include "screens/market/MarketOffers.h"
#include "screens/purchase/BuyAndUseItemParamsBuilder.h"
#include "screens/purchase/ItemChecks.h"
#include "screens/purchase/ItemPurchase.h"
#include "services/text/LocalizerWrapper.h"
#include "support/FromNames.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

/// The market has items that are similar in different ways. The player has VIP level 2 and some of the items.
class MarketTest : public PlayerFixture {
protected:
    MarketTest() {
        const auto texts = New<LocalizerWrapper>(Culture::Of("en-US"));
        texts->Init("en");
        Localizer::Init(texts);
        // Some items differ in few points. 13 and 33 repeat the effects of 11 and 31 but have no
        // price, so the player can own them but not buy them. 12 differs from 11 in its Power,
        // which is negative, and 2910 is like 2700 without ActivateImmediately.
        Configure(
            R"("SceneObjectTypes":[
                   {"Id":900,"SaleableInfo":{},
                    "TroopsInfo":{
                        "GroupId":0,"KindId":1,
                        "LevelInfos":[
                            {"BattleParameters":{"Defence":[
                                 {"TroopsGroupId":0,"Defence":120.7},{"TroopsGroupId":4,"Defence":95.2},
                                 {"TroopsGroupId":2,"Defence":140.9},{"TroopsGroupId":6,"Defence":101}]}}],
                        "SupportParameters":{"Capacity":10,"Defence":[{"TroopsTypeId":1,"Bonus":5}]}}}],
               "BlackMarketData":{
                   "TroopsTypes":[{"TroopsTypeId":900,"MinCount":1,"MaxCount":5,"Price":{"GoldMoney":10}}],
                   "Items":[
                       {"Id":11,"_price":{"GoldMoney":10},"EffectData":{"TypeId":15,"TimeSeconds":3600,"Power":200}},
                       {"Id":12,"_price":{"GoldMoney":10},"EffectData":{"TypeId":15,"TimeSeconds":3600,"Power":-50}},
                       {"Id":13,"EffectData":{"TypeId":15,"TimeSeconds":3600,"Power":200}},
                       {"Id":21,"_price":{"GoldMoney":5},
                        "VipActivatorData":{"DurationSeconds":86400,"MinLevel":1,"MaxLevel":3}},
                       {"Id":22,"_price":{"GoldMoney":9},
                        "VipActivatorData":{"DurationSeconds":86400,"MinLevel":8,"MaxLevel":9}},
                       {"Id":31,"_price":{"GoldMoney":5},"BoostData":{"TimeSeconds":600,"ApplicableForLayer":-1}},
                       {"Id":32,"_price":{"GoldMoney":9},"BoostData":{"TimeSeconds":600,"ApplicableForLayer":1}},
                       {"Id":33,"BoostData":{"TimeSeconds":600,"ApplicableForLayer":-1}},
                       {"Id":41,"_price":{"Titanite":3},"DustBonusData":{}},
                       {"Id":42,"_price":{"GoldMoney":3},"SaleProhibited":1,"DustBonusData":{}},
                       {"Id":51,"_price":{"GoldMoney":9},"EffectData":{"TypeId":21,"TimeSeconds":3600}},
                       {"Id":52,"_price":{"GoldMoney":9},"EffectData":{"TypeId":48,"TimeSeconds":3600}},
                       {"Id":53,"AdditionalExternalSlotsData":{"Count":1}},
                       {"Id":1500,"_price":{"GoldMoney":3},"DiscardSkillsData":{}},
                       {"Id":2020,"_price":{"GoldMoney":5},"ResourcesData":{"Resources":{"Uranium":100}}},
                       {"Id":2700,"_price":{"GoldMoney":3},"ActivateImmediately":1,"PackData":{"Type":1,"ItemCount":2}},
                       {"Id":2910,"_price":{"GoldMoney":3},"PackData":{"Type":1,"ItemCount":2}},
                       {"Id":3000,"_price":{"GoldMoney":3},"LevelUpPointsData":{"LevelUpPoints":5}}]})");
        SignIn(
            R"({"NormalizationTime":60000500,"Account":{"Resources":{}},"CommonData":{},"TroopsData":{"Troops":{}},
                "Sector":{"SectorScene":{}},"WorldData":{},"ConstructionData":{},"CitySkinsData":{},
                "VipData":{"VipLevel":2},
                "BlackMarketData":{"BoxesItems":{
                    "11":{"Count":2},"12":{"Count":1},"13":{"Count":4},"21":{"Count":2},"22":{"Count":1},
                    "31":{"Count":1},"33":{"Count":2},"53":{"Count":1},"1500":{"Count":1}}}})");
    }
    ~MarketTest() override { Localizer::Init(nullptr); }
};

// Items that do the same are shown as one, with the sum of what the player owns: 2 of 11 and 4 of
// 13 give 11:6, and 1 of 31 and 2 of 33 give 31:3. For VIP time, 21 covers level 2 with its range
// from 1 to 3, and the single 22 is counted with it, which gives 21:3. Item 42 is missing from the
// dust items because its sale is prohibited.
TEST_F(MarketTest, EachItemStandsWhereThePlayerCanUseIt) {
    using enum Categories;
    using enum MarketView;
    const struct {
        Categories Category;
        MarketView View;
        const char* Items;  // the items, with the number that the player has
    } cases[] = {
        {FakeArmy, BuyableItems, "11:6 12:1"},  // equal items are counted together
        {FakeArmy, OwnItemsOnly, "11:6 12:1"},
        {VipActivators, BuyableItems, "21:3"},  // This is the item for the player's level.
        {VipActivators, OwnItemsOnly, "21:3"},
        {Boosts, BuyableItems, "31:3"},
        {Boosts, OwnItemsOnly, "31:3"},
        {FutureBoosts, BuyableItems, ""},  // The player has no city of the future.
        {DustItems, BuyableItems, "41:0"},
        {TrainingBoosts, BuyableItems, ""},  // The player can't train aircraft yet.
        {TrainingBoosts, AllItems, "51:0"},
        {UpgradeItems, BuyableItems, ""},  // No level requires upgrade kits.
        {VipItems, BuyableItems, ""},
        {VipItems, OwnItemsOnly, "1500:1"},
    };
    const auto user = AppModel::ReadUser();
    for (const auto& [category, view, expected] : cases) {
        const auto items = BlackMarketItemsProvider::GetItems(user, category, view);
        // The joined text also fixes the order of the items, and an empty text means an empty
        // list.
        EXPECT_EQ(String::Join(" ", items.Select([](const MarketStock& stock) {
                      return Format("{0}:{1}", stock.Item->Id, stock.Count);
                  })),
                  expected)
            << ToString(category).View() << " " << ToString(view).View();
    }
}

TEST_F(MarketTest, VipTimeIsntSoldForLater) {
    // Index 0 is item 21, the only VIP activator that this view shows at level 2.
    const auto offer = MarketOffers::Get(AppModel::ReadUser(), Categories::VipActivators, MarketView::BuyableItems)[0];
    EXPECT_FALSE(offer.Buy);
    EXPECT_TRUE(offer.BuyAndUse);
}

TEST_F(MarketTest, ItemsForJointAttacksArentUsedAtOnce) {
    const auto offer = MarketOffers::GetItem(AppModel::ReadUser(), BlackMarketItemId{52});
    EXPECT_TRUE(offer->Buy);
    EXPECT_FALSE(offer->BuyAndUse);
    // The player learns before the purchase that the item is useless without the right to start joint attacks.
    EXPECT_EQ(ItemChecks::FindQuestion(*StaticData::Current()->BlackMarketData->GetType(52)),
              "Your rank doesn't allow you to start joint attacks. Use this item anyway?");
}

TEST_F(MarketTest, AnItemSaysWhyItCantBeUsed) {
    // Item 53 has no price, so it is looked up among the player's own items. The offer is still
    // listed when its use is impossible, and its description then holds the reason.
    const auto offer =
        MarketOffers::Get(AppModel::ReadUser(), Categories::ExternalSlotActivators, MarketView::OwnItemsOnly)[0];
    EXPECT_FALSE(offer.Use);
    EXPECT_EQ(offer.Description, "You have reached the limit for this item.");
}

TEST_F(MarketTest, AStrategistIsStrongerWithTheTroopsThatHeLeads) {
    // The lower end is the smallest defence, 95.2. The upper end is the largest one plus the bonus
    // of the troops that he leads: 140.9 + 10 × 5 = 190.9. Fractions are cut off, not rounded, so
    // the text says 190.
    EXPECT_EQ(
        MarketOffers::Get(AppModel::ReadUser(), Categories::StrategyTroops, MarketView::BuyableItems)[0].Description,
        "Defence 95–190");
}

TEST_F(MarketTest, WhoWantsASmallerArmyIsOfferedNoLargerOne) {
    // Each pair has the id of the running item and the ids that are offered. 11 and 13 have Power
    // 200 and 12 has -50, so the items that work in the other direction drop out. Unlike in the
    // market lists, equal items stay separate here.
    const std::pair<int32_t, const char*> cases[] = {{11, "11 13"}, {12, "12"}};
    for (const auto& [running, expected] : cases) {
        const auto state = BuyAndUseItemParamsBuilder::Build(EffectTypeId::UserFakeArmy, {}, running);
        EXPECT_EQ(String::Join(" ", state->Items.Select([](const auto& item) { return Format("{0}", item->Id); })),
                  expected);
    }
}

TEST_F(MarketTest, WhatASkinBringsIsNotAmongTheEffectsThatRun) {
    // Both effects end at 60009000, after the player's NormalizationTime of 60000500, so neither
    // is left out because it has expired. They share the source too, so it is the type that tells
    // the counted one from the other.
    AppModel::EditUser().RawGameData()->EffectData = FromNames<EffectData>(
        R"({"EffectItems":[
                {"TargetUserId":5,"TypeId":4,"Source":4,"ActiveState":{"Until":60009000}},
                {"TargetUserId":5,"TypeId":33,"Source":4,"ActiveState":{"Until":60009000}}]})");
    EXPECT_EQ(MarketOffers::CountActive(AppModel::ReadUser()), 1);
}

TEST_F(MarketTest, NoItemIsUsedUpForNothing) {
    // Items 21 and 2700 take effect with the purchase. 2700 has ActivateImmediately, while 21
    // lacks that flag but gives VIP time, which can't be bought for later.
    const std::pair<int32_t, ItemUse> cases[] = {
        {11, ItemUse::Single},     {21, ItemUse::WhenBought},   {31, ItemUse::Elsewhere}, {1500, ItemUse::Elsewhere},
        {2020, ItemUse::Together}, {2700, ItemUse::WhenBought}, {3000, ItemUse::Single}};
    for (const auto& [id, use] : cases)
        EXPECT_EQ(ItemPurchase::UseOf(*StaticData::Current()->BlackMarketData->GetType(id)), use) << id;
}

}
}
