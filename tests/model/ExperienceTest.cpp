/*
 * Checks how experience points turn into levels, prizes and VIP levels, how all of that is taken
 * back, and how many points an object is worth. AddPoints returns a record of what it did, and
 * RemovePoints needs that record to restore the earlier state. The tests start 10 points below
 * level 2, so that small additions already cross a threshold. Each removal here passes the same
 * flag as the addition it undoes.
 */
#include "base/Exception.h"
#include "model/market/UserVipData.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserAccount.h"
#include "model/player/UserPrize.h"
#include "support/FromNames.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

using testing::ElementsAre;

class ExperienceTest : public PlayerFixture {
protected:
    /// From level 2 on, each level gives as much gold as its number.
    ExperienceTest() {
        // PointsForLevel holds the total at which a level starts, with level 1 first: level 2
        // starts at 100, level 3 at 250 and level 4, the last, at 500. The object types differ in
        // group, price, size and number of levels, one for each way of counting points.
        Configure(
            R"("NoviceUserLevel":5,"NoviceUserDays":3,
               "UserLevelData":{
                   "PointsForLevel":[0,100,250,500],
                   "PrizesForLevel":{"2":{"Resources":{"GoldMoney":2}},"3":{"Resources":{"GoldMoney":3}}},
                   "TechnologyLearnedPoints":7,"TechnologyWithDrawingsLearnedPoints":8,"TechnologyUpgradePoints":9,
                   "BuildingFunctionalPoints":10,"BuildingFunctionalUpgradePoints":11},
               "VipData":{"VipLevels":[{"Level":1,"PointsToGet":10},{"Level":2,"PointsToGet":20}]},
               "BlackMarketData":{"Items":[]},
               "StaticDefensiveInfo":{"DefensiveObjectHighLevel":10,"HighLevelDefensiveObjectXP":12,
                                      "DefensiveObjectIdToTypeAndLevel":{"202":{"Level":9},"204":{"Level":10}}},
               "SceneObjectTypes":[
                   {"Id":200,"BuildingInfo":{"GroupId":0},"SaleableInfo":{"LevelInfos":[{},{},{}]}},
                   {"Id":201,"BuildingInfo":{"GroupId":0,"NotApplyBonusForBuilding":true},
                    "SaleableInfo":{"LevelInfos":[{},{}]}},
                   {"Id":202,"BuildingInfo":{"GroupId":2,"DefensiveKind":0},
                    "SaleableInfo":{"LevelInfos":[{"Price":{"GoldMoney":1234}}]}},
                   {"Id":203,"BuildingInfo":{"GroupId":4,"DefensiveKind":9},"GraphicsInfo":{"SizeX":2,"SizeY":3},
                    "SaleableInfo":{"LevelInfos":[{"Price":{"GoldMoney":5}},{"Price":{"Money":5}}]}},
                   {"Id":204,"BuildingInfo":{"GroupId":2,"DefensiveKind":0},
                    "SaleableInfo":{"LevelInfos":[{"Price":{"GoldMoney":1234}}]}},
                   {"Id":300,"TechnologyInfo":{},"SaleableInfo":{"LevelInfos":[{},{}]}},
                   {"Id":301,"TechnologyInfo":{},
                    "SaleableInfo":{"LevelInfos":[{}],"RequiredObjects":[{"RequiredType":1,"TypeId":400}]}},
                   {"Id":400,"DrawingInfo":{"PartsCount":2}}])");
        SetFeatures({""});
    }
    // The additional text goes behind ConstructionData at the top level of the state, so it has to
    // begin with a comma.
    static void Start(const char* more = "") {
        SignIn((std::string(
                    R"({"Account":{"Level":1,"Experience":90,"Resources":{"GoldMoney":0}},"ConstructionData":{})") +
                more + "}")
                   .c_str());
    }
};

TEST_F(ExperienceTest, LevelsComeWithTheirPrizesAndGoWithThem) {
    Start();
    auto user = AppModel::EditUser();
    auto& experience = user.Experience();
    // Raised later gives these names in the order in which the events came.
    Watch("changed", experience.OnChanged);
    Watch("level", experience.OnLevelChanged);
    const auto& account = *user.RawGameData()->Account;
    // 100 - 90.
    EXPECT_EQ(experience.GetNeededExperience(), 10);

    // The message shows only the resources for which there was room.
    user.Resources().ResourcesLimit = Resources::FromMoney(50);
    // A prize of 80 meets room for 50. The storage is filled up only after the points were added,
    // so a result of 50 shows that OldRoom keeps the room there was before.
    const auto prize = New<UserPrize>();
    prize->Resources = Resources::FromMoney(80);
    const auto undo = experience.AddPoints(200, true);
    user.Resources().Add(*Resources::FromMoney(50));
    EXPECT_EQ(experience.OldRoom.Limit(*prize)->Resources->Money, 50);
    // Two levels are gained at once, from 90 to 290 points, yet each event comes once, the level
    // first.
    EXPECT_THAT(Raised(), ElementsAre("level", "changed"));
    EXPECT_EQ(account.Level, 3);
    EXPECT_EQ(experience.OldLevel, 1);
    // The prizes of both levels passed, 2 + 3.
    EXPECT_EQ(account.Resources->GoldMoney, 5);

    experience.RemovePoints(*undo, true);
    EXPECT_EQ(account.Level, 1);
    EXPECT_EQ(account.Experience, 90);
    EXPECT_EQ(account.Resources->GoldMoney, 0);
    // The old level is forgotten as well, so nothing still points to a level-up that was undone.
    EXPECT_FALSE(experience.OldLevel);

    // A negative number of points changes nothing. Taking points away is left to RemovePoints.
    experience.AddPoints(-5, true);
    EXPECT_EQ(account.Experience, 90);
    const auto most = experience.AddPoints(100'000, false);
    EXPECT_EQ(account.Level, 4);
    // Level 4 has no next threshold, so nothing more is needed.
    EXPECT_EQ(experience.GetNeededExperience(), 0);
    experience.RemovePoints(*most, false);
    EXPECT_EQ(account.Level, 1);
}

TEST_F(ExperienceTest, TheVipLevelsOfALevelUpGoWithIt) {
    Start();
    auto user = AppModel::EditUser();
    // The local reference and the player's data share one object, so the changes made by AddPoints
    // can be read here.
    const auto vip = user.RawGameData()->VipData = New<UserVipData>();
    vip->VipPoints = 20;
    const auto undo = user.Experience().AddPoints(200, true);
    // The points were set directly, and the level follows with the level-up. Each PointsToGet is a
    // total: 20 points reach level 2, where adding up 10 and 20 would need 30.
    EXPECT_EQ(vip->VipLevel, 2);
    user.Experience().RemovePoints(*undo, true);
    EXPECT_EQ(vip->VipLevel, 0);
    // Only the VIP level goes back. The points weren't part of the level-up.
    EXPECT_EQ(vip->VipPoints, 20);
}

TEST_F(ExperienceTest, ABonusCountsInWholePointsAndGoesWithThem) {
    Start(R"(,"EffectData":{"EffectItems":[{"TypeId":42,"ActiveState":{"Until":5000,"Power":10}}]})");
    auto user = AppModel::EditUser();
    const auto added = user.Experience().AddPoints(15, false);
    // 15 points and 10 percent make 16.5, of which 16 count: 90 + 16 = 106.
    EXPECT_EQ(user.Experience().Experience(), 106);
    // The bonus has run out by now. Removing must still take 16 points, as recorded in the result
    // of AddPoints, since working them out again would take 15 and leave 91.
    user.RawGameData()->NormalizationTime = DateTime::FromUnixMilliseconds(5000);
    user.Experience().RemovePoints(*added, false);
    EXPECT_EQ(user.Experience().Experience(), 90);
}

TEST_F(ExperienceTest, ObjectsAreWorthPointsByTheirKind) {
    Start();
    const auto user = AppModel::ReadUser();
    // Type 200 has three levels, so level 3 has no next one and gives 0 there. Type 201 is
    // excluded by its flag. Type 202 gives a fifth of its gold price, 1234 / 5 = 246 rounded down,
    // but 204, at the same price, has the high defensive level 10 and gives the fixed 12. Type 203
    // gives its area, 2 * 3, and 0 for the next level, which costs Money instead of gold.
    // Technology 301 requires drawing 400 and so gives 8 instead of 7.
    const struct {
        const char* Object;
        int32_t Points;
        int32_t PointsOfNext;
    } cases[] = {
        {R"({"TypeId":200,"BuildingInfo":{},"ConstructionInfo":{"Level":1}})", 10, 11},
        {R"({"TypeId":200,"BuildingInfo":{},"ConstructionInfo":{"Level":3}})", 11, 0},
        {R"({"TypeId":201,"BuildingInfo":{},"ConstructionInfo":{"Level":1}})", 0, 0},
        {R"({"TypeId":202,"BuildingInfo":{},"ConstructionInfo":{"Level":1}})", 246, 0},
        {R"({"TypeId":203,"BuildingInfo":{},"ConstructionInfo":{"Level":1}})", 6, 0},
        {R"({"TypeId":204,"BuildingInfo":{},"ConstructionInfo":{"Level":1}})", 12, 0},
        {R"({"TypeId":300,"TechnologyInfo":{},"ConstructionInfo":{"Level":1}})", 7, 9},
        {R"({"TypeId":301,"TechnologyInfo":{},"ConstructionInfo":{"Level":1}})", 8, 0},
    };
    for (const auto& each : cases) {
        const auto object = FromNames<SceneObject>(each.Object);
        EXPECT_EQ(user.Experience().GetPoints(object, false), each.Points) << each.Object;
        // With true, the points are those for the level after the object's current one.
        EXPECT_EQ(user.Experience().GetPoints(object, true), each.PointsOfNext) << each.Object;
    }
    // Drawings have no points of their own, so asking for them is an error rather than 0.
    const auto drawing = FromNames<SceneObject>(R"({"TypeId":400,"DrawingInfo":{"DrawingParts":[0,0]}})");
    EXPECT_THROW(user.Experience().GetPoints(drawing, false), InvalidOperationException);
}

}
}
