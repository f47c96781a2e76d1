/*
 * Checks the rules that limit what a player can send: robberies, resources taken from one victim,
 * upkeep of an army, and caravans. Each test loads its own small set of static data and a player
 * made for one rule, then asks the units wrapper for the result. The static data has to be in
 * place before the rule is asked, since the limits come from there.
 */
#include "model/army/Troops.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/UnitWrapper.h"
#include "model/heroes/EffectData.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/TradingPayload.h"
#include "model/map/UserWorldData.h"
#include "model/player/Resources.h"
#include "model/settings/MapSettings.h"
#include "support/FromNames.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

using UnitRulesTest = PlayerFixture;

TEST_F(UnitRulesTest, RobberiesComeBackWithTime) {
    StaticData::SetCurrent(
        FromNames<StaticData>(R"({"AllianceData":{},"SceneObjectTypes":[],"KnownUsersData":{"UserRobberyLimit":4}})"),
        {});
    SignIn(R"({"NormalizationTime":1772323200000,"WorldData":{}})");
    auto user = AppModel::EditUser();
    auto& units = user.Units();
    // Hours from the player's NormalizationTime until the next robbery becomes available.
    const auto hours = [&] {
        return (*units.NextAvailableRobberyDate() - user.RawGameData()->NormalizationTime).TotalHours();
    };
    // The limit is 4, so 3 are left. The next one comes back after 6 hours, and using up the
    // others doesn't move that date.
    EXPECT_TRUE(units.DecRobberyCounter());
    EXPECT_EQ(units.RobberyCounter(), 3);
    EXPECT_EQ(hours(), 6);
    while (units.RobberyCounter() > 0) EXPECT_TRUE(units.DecRobberyCounter());
    // With none left, the call refuses and the date stays as it was.
    EXPECT_FALSE(units.DecRobberyCounter());
    EXPECT_EQ(hours(), 6);

    // Effects allow further robberies. They aren't used in the order in which they end.
    user.RawGameData()->EffectData = FromNames<EffectData>(R"({"EffectItems":[
            {"OwnerUserId":5,"TargetUserId":5,"TypeId":74,"Source":1,
             "ActiveState":{"Until":1772326800000,"UsageLeft":1}},
            {"OwnerUserId":5,"TargetUserId":5,"TypeId":74,"Source":16,
             "ActiveState":{"Until":1772330400000,"UsageLeft":1}},
            {"OwnerUserId":5,"TargetUserId":5,"TypeId":74,"ActiveState":{"Until":1772323200000,"UsageLeft":1}}]})");
    // The third effect ends exactly at the NormalizationTime and no longer counts, so two
    // robberies are left, one for each of the others.
    EXPECT_EQ(units.RobberyCounter(), 2);
    EXPECT_TRUE(units.DecRobberyCounter());
    // The second effect is used first, although it ends an hour later than the first.
    EXPECT_EQ(user.Effect().EffectItems()[1]->ActiveState->UsageLeft, 0);
    EXPECT_TRUE(units.DecRobberyCounter());
    EXPECT_FALSE(units.DecRobberyCounter());
}

/// The limit is 100 resources in 3 days. A day has 86,400,000 milliseconds.
TEST_F(UnitRulesTest, WhoWasRobbedTooMuchCanBeRobbedAgainSomeDaysLater) {
    StaticData::SetCurrent(
        FromNames<StaticData>(
            R"({"AllianceData":{},"SceneObjectTypes":[],
                "KnownUsersData":{"UserResourcesFlowLimit":100,"UserResourceFlowLimitPeriodDays":3}})"),
        {});
    // A flow without a date belongs to the first day, 1 January 1970.
    SignIn(R"({"WorldData":{"ResourcesFlow":[
                {"UserId":7,"DailyResourceFlows":[{"Resources":99}]},
                {"UserId":8,"DailyResourceFlows":[{"Resources":100,"Date":86400000}]},
                {"UserId":9,
                 "DailyResourceFlows":[
                     {"Resources":50},{"Resources":60,"Date":86400000},{"Resources":40,"Date":172800000}]}]}})");
    const auto user = AppModel::ReadUser();
    const DateTime start(1970, 1, 1);
    // 99 resources are below the limit of 100, so there is no date to wait for.
    EXPECT_EQ(user.Units().GetResourcesFlowRobberyRenewDate(7), std::nullopt);
    // The 100 resources were taken on day 1 and drop out of the period of 3 days on day 4.
    EXPECT_EQ(user.Units().GetResourcesFlowRobberyRenewDate(8), start.AddDays(4));
    // The three days add up to 150. Without day 0, 100 remain, which is still the limit. Only when
    // day 1 drops out as well, on day 4, are just 40 left.
    EXPECT_EQ(user.Units().GetResourcesFlowRobberyRenewDate(9), start.AddDays(4));
}

TEST_F(UnitRulesTest, ArmiesAreLimitedByTheirUpkeep) {
    Configure(
        R"("SceneObjectTypes":[
               {"Id":1,"TroopsInfo":{"LevelInfos":[{"Resources":{"Money":-0.5}}]}},
               {"Id":1001,
                "TechnologyInfo":{"LevelInfos":[
                    {"ArmySizeLimitBonus":{"SinglePvpLimit":1000,"TowerLimits":[100,200]}}]}}])");
    SignIn(
        R"({"TechnologyCenter":{"ResearchedTechnologies":[
                {"Id":-1,"TypeId":1001,"TechnologyInfo":{},"ConstructionInfo":{"Level":1}}]}})");
    const auto user = AppModel::ReadUser();
    // Builds an army of one troop type and asks whether it exceeds the limit for the target. A
    // negative target is a location.
    const auto isReached = [&](int64_t count, int64_t target, const Ref<Troops>& fromBunker = nullptr) {
        TroopsPayload army;
        army.Troops = Troops::From(1, count);
        return user.Units().TroopsLimitIsReached(target, MapObjectTypeId::UserOrLocation, army, fromBunker);
    };
    // A soldier costs 0.5 money, so 2001 of them cost 1000.5. That still passes the limit of 1000,
    // while 2003 soldiers with 1001.5 don't.
    EXPECT_FALSE(isReached(2001, 9));
    EXPECT_TRUE(isReached(2003, 9));
    // Troops from the bunker are added to the army: 1500 and 503 make 2003 again.
    EXPECT_TRUE(isReached(1500, 9, Troops::From(1, 503)));
    // The note has to be known before the checks below, because the level of the tower chooses the
    // limit. Level 2 takes the second entry, 200: 400 soldiers cost just that, and 403 cost 201.5.
    AppModel::LocationNotes().Update(FromNames<LocationNote>(R"({"Id":7,"TowerInfo":{"Level":2}})"));
    EXPECT_FALSE(isReached(400, -7));
    EXPECT_TRUE(isReached(403, -7));
}

TEST_F(UnitRulesTest, CaravansCarryOneResource) {
    Configure(R"("SceneObjectTypes":[])");
    SignIn(
        R"({"ConstructionData":{"CaravanQuantity":7,"CaravanCapacity":5000},
            "TradingCenter":{"Offers":[{"OfferInfo":{"NumberOfCaravans":2}}]},
            "WorldData":{"Units":[
                {"OwnerUserId":5,"TargetUserId":9,"TradingPayload":{"NumberOfCaravans":3}},
                {"OwnerUserId":9,"TargetUserId":5,"TradingPayload":{"NumberOfCaravans":1}}]}})");
    const auto user = AppModel::ReadUser();
    const auto& units = user.Units();
    // A started load needs a whole caravan: 12500 divided by 5000 is 2.5, so 3 are used. An empty
    // load needs none.
    EXPECT_EQ(units.GetCaravanUsage(*Resources::FromUranium(12500)), 3);
    EXPECT_EQ(units.GetCaravanUsage(*New<Resources>()), 0);
    // Of 7 caravans, 2 are bound by the offer and 3 are on the way to player 9. The caravan that
    // player 9 sent here isn't the player's and doesn't count.
    EXPECT_EQ(units.GetFreeCaravansCount(), 2);
}

TEST_F(UnitRulesTest, ResearchMakesCaravansFaster) {
    Configure(R"("SceneObjectTypes":[{"Id":1001,"TechnologyInfo":{"LevelInfos":[{"CaravanSpeed":50}]}}])");
    SignIn(
        R"({"TechnologyCenter":{"ResearchedTechnologies":[
                {"Id":-1,"TypeId":1001,"TechnologyInfo":{},"ConstructionInfo":{"Level":1}}]}})");
    // The researched bonus is 50 percent, so a speed of 10 becomes 15 when the client has to add
    // it.
    TradingPayload caravan;
    caravan.CaravanSpeed = 10;
    // Without this feature, the server sends a speed that contains the bonus.
    for (const auto& [feature, speed] :
         {std::pair{SignInParameter<UnitSettings>("us", R"({"NewCaravanSpeedCalcEnabled":false})"), 10.0},
          {SignInParameter<UnitSettings>("us", R"({"NewCaravanSpeedCalcEnabled":true})"), 15.0}}) {
        SetFeatures({feature});
        EXPECT_EQ(AppModel::ReadUser().Units().GetSpeed(caravan, false), speed) << feature;
    }
}

}
}
