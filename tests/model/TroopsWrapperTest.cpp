/*
 * Signs a player in with a small configuration written in each test and checks what the wrapper
 * makes of the player's troops: where new troops go, how strong they are, what they cost and whom
 * they support. The configuration has to be set before the sign-in, since the player's state
 * refers to its types. The numbers are chosen so that a wrong order of steps, rounding or way of
 * adding percents gives another result.
 */
#include "model/config/SceneObjectType.h"
#include "model/army/TroopsGroupId.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/Unit.h"
#include "model/army/TroopsPayload.h"
#include "model/army/UnitWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/army/Troops.h"
#include "model/army/TroopsAddUndoState.h"
#include "model/settings/MapSettings.h"
#include "support/FromNames.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

using TroopsWrapperTest = PlayerFixture;
using Counts = TroopsWrapper::Counts;

TEST_F(TroopsWrapperTest, HidesInTheBunkerWhatHasRoomThere) {
    // The bunker has to be enabled by the sign-in settings as well as offered by a building of the
    // player.
    SetFeatures({SignInParameter<UnitSettings>("us", R"({"BunkerEnabled":1})")});
    Configure(
        R"("SceneObjectTypes":[
               {"Id":150,"BuildingInfo":{"LevelInfos":[{"IsAllowHideTroops":1,"MaxHideTroopsPower":1000}]}},
               {"Id":5,"TroopsInfo":{"GroupId":20,"LevelInfos":[{}]}},
               {"Id":1,"TroopsInfo":{"LevelInfos":[{"BattleParameters":{"Attack":10}}]}},
               {"Id":2,"TroopsInfo":{"LevelInfos":[{"BattleParameters":{"Attack":4}}]}}]})");
    SignIn(
        R"({"Sector":{"SectorScene":{"SceneObjects":[
                {"Id":1,"TypeId":150,"BuildingInfo":{},"ConstructionInfo":{"Level":1}}]}},
            "TroopsData":{"Troops":{}},"WorldData":{"LastUnitId":41}})");
    auto user = AppModel::EditUser();
    auto& troops = user.Troops();
    const auto inBunker = [&] {
        const auto unit = user.Units().FindInBunkerUnit();
        return unit ? unit->TroopsPayload->Troops->ToString() : String("none");
    };
    EXPECT_EQ(inBunker(), "none");
    // 40 troops of 10 attack take 400 of the 1000 power that the bunker can hide, so all of them
    // go in.
    const auto first = troops.AddTroops(1, 40, true);
    // The unit made for the bunker gets the next id after 41, with a minus sign.
    EXPECT_EQ(user.Units().FindInBunkerUnit()->UnitId, -42);
    const auto second = troops.AddTroops(*Troops::From(1, 100)->AddTroops(2, 50)->AddTroops(5, 3), true);
    // The room left is 600, so 60 of the 100 stronger troops go in. The other 40 and the whole of
    // type 2 stay outside, and type 5 goes to the missile storage.
    EXPECT_EQ(inBunker(), "[1:100]");
    EXPECT_EQ(troops.Get()->ToString(), "[1:40][2:50]");
    EXPECT_EQ(troops.TroopCountInMissileStorage(5), 3);

    // The returned state remembers where the troops were put, so the undo takes 60 out of the
    // bunker and not from elsewhere. The additions are undone in reverse order, the last one
    // first.
    troops.RemoveTroops(*second);
    EXPECT_EQ(inBunker(), "[1:40]");
    troops.RemoveTroops(*first);
    // A bunker unit that has become empty is removed.
    EXPECT_EQ(inBunker(), "none");
    EXPECT_EQ(user.Units().LastUnitId(), 41);
    EXPECT_EQ(troops.TroopsCount() + troops.TroopCountInMissileStorage(5), 0);
}

TEST_F(TroopsWrapperTest, MakesTroopsStrongerInPercent) {
    Configure(R"("VipData":{"VipLevels":[{"Level":1,"AttackBonus":20,"AttackBonusOnTowers":30}]},
        "SceneObjectTypes":[
            {"Id":1,"TroopsInfo":{"GroupId":0,"KindId":0,"LevelInfos":[{"BattleParameters":{"Attack":10}}]}},
            {"Id":2,
             "TroopsInfo":{
                 "GroupId":109,"KindId":1,
                 "LevelInfos":[
                     {"BattleParameters":{"Defence":[
                          {"TroopsGroupId":0,"Defence":30},{"TroopsGroupId":4,"Defence":50}]}}]}},
            {"Id":91,"TroopsInfo":{"GroupId":10,"KindId":0,"LevelInfos":[{"BattleParameters":{"Attack":12.5}}]}},
            {"Id":3001,"GemInfo":{"AffectedTypes":[1],"LevelInfos":[{"Bonus":{"AttackBonus":30}}]}},
            {"Id":3004,"GemInfo":{"AffectedTypes":[2],"LevelInfos":[{"Bonus":{"DefenceArmouredBonus":10}}]}}])");
    SignIn(
        R"({"VipData":{"VipLevel":1,"ActiveState":{}},
            "UserGemData":{"ActiveGems":[
                {"Id":1,"TypeId":3001,"GemInfo":{},"ConstructionInfo":{"Level":1}},
                {"Id":2,"TypeId":3004,"GemInfo":{},"ConstructionInfo":{"Level":1}}]}})");
    const auto user = AppModel::ReadUser();
    const auto& troops = user.Troops();
    const auto type = [](int32_t id) { return StaticData::GetObjectType(id); };
    // Percents are added up before they are applied: 10 * (1 + 0.2 + 0.3) = 15. Multiplying them
    // one after another would give 15.6.
    EXPECT_DOUBLE_EQ(troops.GetTroopPower(*type(1)), 15);
    // The bonus for towers joins the same sum: 10 * (1 + 0.2 + 0.3 + 0.3) = 18.
    EXPECT_DOUBLE_EQ(troops.GetTroopPower(*type(1), {.BonusType = TroopsBonusType::VipTowerAttack}), 18);
    // The gem raises only the defence against group 4, from 50 to 55, and then the average is
    // taken: (30 + 55) / 2 = 42.5. The attack bonus of the VIP level plays no part.
    EXPECT_DOUBLE_EQ(troops.GetTroopPower(*type(2)), 42.5);
    EXPECT_EQ(troops.GetTroopPower(*type(91)), 12.5);  // No bonus applies to this type.
    const auto army = Troops::From(91, 1)->AddTroops(2, 1)->AddTroops(777, 5);
    // 12.5 + 42.5 = 55. The unknown type 777 counts for nothing.
    EXPECT_EQ(troops.GetTroopsPower(*army, {}, {}, {}), 55);
    // The total is rounded, not the power of each troop, and a half goes to the even number: 12.5
    // gives 12, while 3 * 12.5 = 37.5 gives 38.
    EXPECT_EQ(TroopsWrapper::GetPureTroopsPower(Counts{{91, 1}}), 12);
    EXPECT_EQ(TroopsWrapper::GetPureTroopsPower(Counts{{91, 3}}), 38);
}

TEST_F(TroopsWrapperTest, KeepsEnoughMoneyComingIn) {
    Configure(
        R"("SceneObjectTypes":[
               {"Id":1,"TroopsInfo":{"LevelInfos":[{"Resources":{"Money":-5}}]}},
               {"Id":2,"TroopsInfo":{"LevelInfos":[{"Resources":{"Money":-4.9}}]}},
               {"Id":3,"TroopsInfo":{"LevelInfos":[{}]}}])");
    SignIn("{}");
    auto user = AppModel::EditUser();
    // The income is set anew for each question, so the cases don't influence each other.
    const auto isSafe = [&](double money, int32_t typeId) {
        user.Resources().ResourcesPerHour = Resources::FromMoney(money);
        return user.Troops().IsOperationSafe(typeId, 1);
    };
    // More than 10 an hour must remain: 15 - 5 = 10 is not enough, while 15 - 4.9 = 10.1 is.
    EXPECT_FALSE(isSafe(15, 1));
    EXPECT_TRUE(isSafe(15, 2));
    // Troops without upkeep are allowed even when the income is already below that limit.
    EXPECT_TRUE(isSafe(9, 3));
    EXPECT_FALSE(isSafe(9, 2));
}

TEST_F(TroopsWrapperTest, EachBonusLowersWhatIsLeftOfTheUpkeep) {
    SetFeatures({"consumption_boosts_enabled"});
    Configure(R"("SceneObjectTypes":[{"Id":1,"TroopsInfo":{"GroupId":4,"LevelInfos":[{}]}}])");
    SignIn(
        R"({"NormalizationTime":1000,
            "ConstructionData":{
                "ConsumptionBonusPercent":10,"ConsumptionBonusPercents":{"0":20},
                "TroopsConsumptionBonuses":{"1":2,"7":9},
                "ResourceConsumptionBonusBoosts":[{"TypeId":9,"BoostPercentage":50,"Until":2000}]}})");
    const auto user = AppModel::ReadUser();
    // Each percentage works on what the others have left: 0.9 * 0.8 * 0.5 = 0.36 remains, so 64
    // percent are saved. The boost counts because it ends at 2000, after the player's time of
    // 1000.
    EXPECT_DOUBLE_EQ(user.Troops().GetAggregateConsumptionBonus(), 64);
    // Type 1 belongs to this group, and its own bonus of 2 multiplies the common one: 64 * 2 =
    // 128. The entry for type 7 has no configured type to apply to.
    EXPECT_DOUBLE_EQ(user.Troops().GetConsumptionBonus()[TroopsGroupId::Armoured], 128);
}

TEST_F(TroopsWrapperTest, StrategicUnitsSupportTheMostUsefulFirst) {
    Configure(
        R"("SceneObjectTypes":[
               {"Id":91,
                "TroopsInfo":{
                    "KindId":0,
                    "SupportParameters":{
                        "Capacity":5,"Attack":[{"TroopsTypeId":1,"Bonus":2},{"TroopsTypeId":2,"Bonus":3}]},
                    "LevelInfos":[{}]}}])");
    const auto group = [](int64_t units, const Counts& selected) {
        const auto taken =
            TroopsWrapper::GetStrategyExistingSupportGroup(*StaticData::GetObjectType(91), selected, units);
        return taken ? New<Troops>(taken)->ToString() : String("none");
    };
    const Counts selected = {{1, 4}, {2, 10}};
    // Two units support 2 * 5 = 10 troops. Type 2 has the higher bonus, so it is served first and
    // takes all the places.
    EXPECT_EQ(group(2, selected), "[2:10]");
    // Of 15 places type 2 takes 10. Type 1 has only 4 troops for the other 5, and one place stays
    // unused.
    EXPECT_EQ(group(3, selected), "[2:10][1:4]");
    EXPECT_EQ(group(1, selected), "[2:5]");
    // With nothing selected there is no group at all, not an empty one.
    EXPECT_EQ(group(1, nullptr), "none");
}

}
}
