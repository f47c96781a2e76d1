/*
 * Carries out purchases, chest openings, skin changes, prizes and gift codes against a test
 * server. The deeds form one list of named functions, which three tests share: one tries them in
 * turn, one in any order, and one has the server refuse them all. `Perform` and `Do` give a result
 * code to compare with `Done`, and `Differences` has to stay empty after a refusal. The
 * constructor's order matters, since the player must get the money and a free builder before
 * signing in.
 */
#include "model/DeedsFixture.h"
#include "model/army/TroopsTypeId.h"
#include "model/config/StaticData.h"
#include "model/economy/BuyCommands.h"
#include "model/market/BlackMarketCommands.h"
#include "model/market/BuyBlackMarketOfferCmd.h"
#include "model/market/GachaChestCommands.h"
#include "model/market/GiftApplyCodeCmd.h"
#include "model/market/ImprovementCommands.h"
#include "model/market/LoyaltyCommands.h"
#include "model/market/PromotionCommands.h"
#include "model/market/SessionChestCommands.h"
#include "model/market/SkinCommands.h"
#include "model/player/SceneObject.h"
#include "model/sector/SectorSkinType.h"
#include "model/sector/SectorWrapper.h"
#include "net/ErrorCode.h"

namespace vantrel {
namespace {

/// Tests what the player does on the market. Other tests try the items one by one.
class MarketServerTest : public DeedsFixture {
protected:
    MarketServerTest() {
        // Given before signing in, so the client starts with these amounts instead of having to
        // learn about them later.
        server.Post("give", R"({"GoldMoney": 100000, "BlackCrystals": 1000, "Titanite": 50000, "Uranium": 50000})");
        server.Post("clock", R"({"Advance": "1h"})");  // A builder is free then.
        SignIn();
        // This purchase recalculates the speed of all work. From then on, work ends at whole seconds.
        EXPECT_EQ(Do(New<BuyCaravansCapacityBoostCmd>(static_cast<CaravansCapacityBoostTypeId>(1))), Done);
    }

    // Makes a new offer for each call, so that repeated deeds don't share an input object.
    static Ref<BuyBlackMarketOfferInput> Soldiers(int32_t count) {
        auto offer = New<BuyBlackMarketOfferInput>();
        offer->TypeId = static_cast<int32_t>(TroopsTypeId::InfantryUnit1);
        offer->Number = count;
        return offer;
    }
    Deeds All() {
        // The functions run after this method has returned, so they capture `skins` by value; a
        // reference to this local would dangle. Later entries build on earlier ones: item 2020 is
        // bought before it is activated, and the first skin before it is worn.
        const auto skins = StaticData::Current()->SectorSkinTypes;
        return {
            {"items", [this] { return Perform(New<BuyBlackMarketItemCmd>(303, false, 3)); }},
            {"an item used at once", [this] { return Perform(New<BuyBlackMarketItemCmd>(7000, true, 1)); }},
            {"VIP", [this] { return Perform(New<BuyBlackMarketItemCmd>(606, true, 1)); }},
            {"more titanite", [this] { return Perform(New<BuyBlackMarketItemCmd>(204, true, 1)); }},
            {"uranium", [this] { return Perform(New<BuyBlackMarketItemCmd>(2020, false, 2)); }},
            {"using it", [this] { return Perform(New<ActivateBlackMarketItemCmd>(2020, 1)); }},
            {"troops", [this] { return Perform(New<BuyBlackMarketOfferCmd>(Soldiers(20))); }},
            {"caravans",
             [this] { return Perform(New<BuyCaravansCapacityBoostCmd>(static_cast<CaravansCapacityBoostTypeId>(1))); }},
            {"experience", [this] { return Perform(New<BuyExperienceCmd>()); }},
            {"skill points", [this] { return Perform(New<BuySkillPointsCmd>(2)); }},
            {"a look", [=, this] { return Perform(New<BuySectorSkinCmd>(skins[0])); }},
            {"wearing it", [=, this] { return Perform(New<SelectSectorSkinCmd>(skins[0]->Id)); }},
            {"a chest", [this] { return Perform(New<OpenGachaChestCmd>(18003, std::nullopt)); }},
            {"all chests", [this] { return Perform(New<OpenGachaChestCmd>()); }},
            {"an expired chest", [this] { return Perform(New<RemoveExpiredGachaChestCmd>(1)); }},
            {"all expired chests", [this] { return Perform(New<RemoveExpiredGachaChestCmd>()); }},
            {"what is over", [this] { return Perform(New<RemoveAllExpiredItemsCmd>()); }},
            {"chests that are", [this] { return Perform(New<OpenExpiredGachaChestsCmd>()); }},
            {"a free pack", [this] { return Perform(New<GetFreeOfferCmd>(1)); }},
            {"its first prize", [this] { return Perform(New<TakeRetentionPackPrizeCmd>(1)); }},
            {"the prize of a day", [this] { return Perform(New<GiveLoyaltyProgramPrizeCmd>(List<int32_t>{1})); }},
            {"a prize", [this] { return Perform(New<CalculateRewardCmd>()); }},
            {"taking it", [this] { return Perform(New<ClaimSessionChestRewardCmd>()); }},
            {"a short look", [this] { return Perform(New<ActivateTemporarySkinCmd>(11)); }},
            {"a gift", [this] { return Perform(New<GiftApplyCodeCmd>("WELCOME")); }},
        };
    }
};

TEST_F(MarketServerTest, WhatThePlayerDoesIsAsOnTheServer) { TryEach(All()); }

TEST_F(MarketServerTest, AnyOrderComesToTheSame) { TryInAnyOrder(All()); }

/// Barracks don't speed up the training while they are upgraded. The training only slows down when its speed is
/// calculated again. A refused command must not do this.
TEST_F(MarketServerTest, ARefusalLeavesTheTrainingAsFastAsItWas) {
    const auto barracks = AppModel::ReadUser().Sector().GetBuilding(102);
    const auto upgrade = New<UpgradeBuildingCmd>(UserRef(AppModel::ReadUser(), barracks), false);
    // Stops the test at once if the upgrade fails, because without it the training couldn't slow
    // down and the loop would prove nothing.
    ASSERT_EQ(Do(upgrade), Done);
    // A `Count` of 0 keeps the fault in force, so it meets all deeds of the loop and not just the
    // first.
    server.Post("faults", R"([{"Code": 5, "Count": 0}])");
    for (const auto& [name, deed] : All()) {
        EXPECT_NE(deed(), Done) << name;
        // Checked after each deed, so the name in the message points to the one that changed
        // something despite the refusal.
        EXPECT_THAT(Differences(), testing::IsEmpty()) << name;
    }
}

TEST_F(MarketServerTest, AWrongGiftCodeIsAnError) {
    // The misspelled code must give an error of its own and must not use up the right one, which
    // works next. The last attempt is in lower case and is refused as already used, not as
    // unknown, so case makes no difference.
    EXPECT_EQ(Do(New<GiftApplyCodeCmd>("WELCOMM")), static_cast<int32_t>(ErrorCode::Gift_BadCode));
    EXPECT_EQ(Do(New<GiftApplyCodeCmd>("WELCOME")), Done);
    // A code works only once.
    EXPECT_EQ(Do(New<GiftApplyCodeCmd>("welcome")), static_cast<int32_t>(ErrorCode::Gift_LimitReached));
}

}
}
