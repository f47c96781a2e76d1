/*
 * Buys single offers from a small black market catalogue and checks both what the player gets and
 * why a purchase is refused. `Start` signs in a player with 50 gold, so it must run before `Buy`.
 * Each purchase goes through `ActionSteps`, which answers with either a summary of the player or
 * the refusal text, so one string comparison covers both outcomes. The player is back in the
 * signed-in state after each attempt, which is why the expected sums don't carry over from one
 * line to the next.
 */
#include "base/text/Format.h"
#include "model/army/Troops.h"
#include "model/army/TroopsWrapper.h"
#include "model/economy/DrawingWrapper.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/BuyBlackMarketOfferCmd.h"
#include "model/market/UserBlackMarketData.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "support/ActionSteps.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

constexpr int32_t Infantry = 1, Tanks = 17, Technology = 300, Drawing = 400, Turret = 122;

class BlackMarketOfferTest : public PlayerFixture {
protected:
    // Type 17 is a valid troop type but is missing from `TroopsTypes`, so it exists without being
    // offered.
    BlackMarketOfferTest() {
        Configure(
            R"("SceneObjectTypes":[
                   {"Id":1,"TroopsInfo":{"GroupId":0,"KindId":0,"LevelInfos":[{"ResourcesCapacity":50}]}},
                   {"Id":17,"TroopsInfo":{"GroupId":1,"KindId":0,"LevelInfos":[{"ResourcesCapacity":1}]}},
                   {"Id":300,"TechnologyInfo":{},"SaleableInfo":{"LevelInfos":[{}]}},
                   {"Id":400,"DrawingInfo":{"PartsCount":4,"PricePerPart":{"GoldMoney":7}}},
                   {"Id":122,"GraphicsInfo":{},"BuildingInfo":{"GroupId":3,"DefensiveKind":0,"LevelInfos":[{}]},
                    "SaleableInfo":{"Limit":9,"LevelInfos":[{"Price":{"GoldMoney":25}}]}}],
               "MaxDefenceObjects":9,"UserLevelData":{"PointsForLevel":[]},
               "BlackMarketData":{
                   "TroopsMinimalUserLevel":5,"TroopsPurchasesDailyLimit":2,"DrawingsPurchasesDailyLimit":1,
                   "BuildingsPurchasesDailyLimit":1,"PriceByTechnologyId":{"300":7},
                   "TotalLimitByDefensiveBuildingTypeId":{"122":1},"DefensiveBuildingTypeIdsByLevel":[[122]],
                   "TroopsTypes":[{"TroopsTypeId":1,"MinCount":10,"MaxCount":100,"Price":{"GoldMoney":1}}]})");
    }
    // Level 7 is above the minimum of 5 for troops. A second call in the same test starts over
    // with a new player, which the level check uses.
    static void Start(int32_t level = 7) {
        AppModel::Reset();
        SetFeatures(List<String>::New());
        SignIn(
            (R"({"NormalizationTime":60000500,"TroopsData":{"Troops":{}},
                "TechnologyCenter":{"ResearchedTechnologies":[{"TypeId":300}]},"ConstructionData":{},
                "UserClanPurchaseData":{},"Sector":{"SectorScene":{"SceneObjects":[]}},"CommonData":{},"WorldData":{},
                "BlackMarketData":{},"StatsData":{},"Account":{"Resources":{"GoldMoney":50},"Level":)" +
             std::to_string(level) + "}}")
                .c_str());
    }
    static String Buy(int32_t typeId, int32_t number, std::optional<int32_t> position = 4) {
        const auto input = New<BuyBlackMarketOfferInput>();
        input->TypeId = typeId;
        input->Number = number;
        // Both coordinates share one value. `std::nullopt` leaves them unset, which is how a test
        // asks for a turret without a place.
        input->XPos = input->YPos = position;
        input->SlotId = 0;
        return New<ActionSteps<BuyBlackMarketOfferCmd>>(input)->Try([] {
            const auto user = AppModel::ReadUser();
            return Format("{0} gold, {1} men, {2} drawings, {3} turrets", user.Resources().Raw()->GoldMoney,
                          user.Troops().TroopsCount(), user.BlackMarket().DrawingsPurchasesCount(),
                          user.BlackMarket().GetPurchasedSceneObjectsCount(Turret));
        });
    }
};

TEST_F(BlackMarketOfferTest, GivesWhatIsBought) {
    Start();
    EXPECT_EQ(Buy(Infantry, 20), "30 gold, 20 men, 0 drawings, 0 turrets");
    // `number` picks a part here and isn't a quantity, so the price is paid once: 50 - 7 = 43.
    EXPECT_EQ(Buy(Drawing, 3), "43 gold, 0 men, 1 drawings, 0 turrets");
    EXPECT_EQ(Buy(Turret, 1), "25 gold, 0 men, 0 drawings, 1 turrets");
}

TEST_F(BlackMarketOfferTest, SellsOnlySoMuch) {
    Start();
    // 5 is below `MinCount`. The next line asks for 60, which is within 10 to 100 but costs 60
    // gold when the player has 50.
    EXPECT_EQ(Buy(Infantry, 5), "Invalid troops count set");
    EXPECT_EQ(Buy(Infantry, 60), "Not enought resources");
    EXPECT_EQ(Buy(Tanks, 1), "Not for sale");
    // With a `PartsCount` of 4, part 3 can be bought and part 4 can't.
    EXPECT_EQ(Buy(Drawing, 4), "Wrong part number");
    EXPECT_EQ(Buy(Turret, 1, std::nullopt), "Building position should be set");
    EXPECT_EQ(Buy(Technology, 1), "Can buy only troops or drawings or buildings.");
    Start(4);
    EXPECT_EQ(Buy(Infantry, 20), "Too low user level to buy offer");
}

}
}
