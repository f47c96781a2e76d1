#include "model/config/SceneObjectType.h"
#include "model/config/TroopsGroupId.h"
#include "model/map/TroopsWrapper.h"
#include "model/map/Unit.h"
#include "model/map/TroopsPayload.h"
#include "model/map/UnitWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/sector/Troops.h"
#include "model/sector/TroopsAddUndoState.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

using TroopsWrapperTest = PlayerFixture;
using Counts = TroopsWrapperReadOnly::Counts;

TEST_F(TroopsWrapperTest, HidesInTheBunkerWhatHasRoomThere) {
    SetFeatures({R"(us:{"e":1})"});
    Configure(R"("sot":[{"i":150,"bi":{"lc":[{"o":1,"oh":1000}]}},{"i":5,"ti":{"g":20,"lc":[{}]}},
        {"i":1,"ti":{"lc":[{"b":{"a":10}}]}},{"i":2,"ti":{"lc":[{"b":{"a":4}}]}}]})");
    SignIn(R"({"sd":{"s":{"o":[{"i":1,"t":150,"bi":{},"c":{"l":1}}]}},"td":{"r":{}},"wd":{"i":41}})");
    auto user = AppModel::EditUser();
    auto& troops = user.Troops();
    const auto inBunker = [&] {
        const auto unit = user.Units().FindInBunkerUnit();
        return unit ? unit->TroopsPayload->Troops->ToString() : String("none");
    };
    EXPECT_EQ(inBunker(), "none");
    const auto first = troops.AddTroops(1, 40, true);
    EXPECT_EQ(user.Units().FindInBunkerUnit()->UnitId, -42);
    const auto second = troops.AddTroops(*Troops::From(1, 100)->AddTroops(2, 50)->AddTroops(5, 3), true);
    EXPECT_EQ(inBunker(), "[1:100]");
    EXPECT_EQ(troops.Get()->ToString(), "[1:40][2:50]");
    EXPECT_EQ(troops.TroopCountInMissileStorage(5), 3);

    troops.RemoveTroops(*second);
    EXPECT_EQ(inBunker(), "[1:40]");
    troops.RemoveTroops(*first);
    EXPECT_EQ(inBunker(), "none");
    EXPECT_EQ(user.Units().LastUnitId(), 41);
    EXPECT_EQ(troops.TroopsCount() + troops.TroopCountInMissileStorage(5), 0);
}

TEST_F(TroopsWrapperTest, MakesTroopsStrongerInPercent) {
    Configure(R"("vd":{"l":[{"l":1,"a":20,"at":30}]},"sot":[
        {"i":1,"ti":{"g":0,"k":0,"lc":[{"b":{"a":10}}]}},
        {"i":2,"ti":{"g":109,"k":1,"lc":[{"b":{"d":[{"g":0,"d":30},{"g":4,"d":50}]}}]}},
        {"i":91,"ti":{"g":10,"k":0,"lc":[{"b":{"a":12.5}}]}},
        {"i":3001,"mi":{"a":[1],"li":[{"b":{"a":30}}]}},
        {"i":3004,"mi":{"a":[2],"li":[{"b":{"r":10}}]}}])");
    SignIn(
        R"({"vd":{"l":1,"a":{}},"ed":{"a":[{"i":1,"t":3001,"ge":{},"c":{"l":1}},{"i":2,"t":3004,"ge":{},"c":{"l":1}}]}})");
    const auto user = AppModel::ReadUser();
    const auto& troops = user.Troops();
    const auto type = [](int32_t id) { return StaticData::GetObjectType(id); };
    EXPECT_DOUBLE_EQ(troops.GetTroopPower(*type(1)), 15);
    EXPECT_DOUBLE_EQ(troops.GetTroopPower(*type(1), {.BonusType = TroopsBonusType::VipTowerAttack}), 18);
    EXPECT_DOUBLE_EQ(troops.GetTroopPower(*type(2)), 42.5);
    EXPECT_EQ(troops.GetTroopPower(*type(91)), 12.5);  // no bonus counts for it
    const auto army = Troops::From(91, 1)->AddTroops(2, 1)->AddTroops(777, 5);
    EXPECT_EQ(troops.GetTroopsPower(*army, {}, {}, {}), 55);
    EXPECT_EQ(TroopsWrapperReadOnly::GetPureTroopsPower(Counts{{91, 1}}), 12);
    EXPECT_EQ(TroopsWrapperReadOnly::GetPureTroopsPower(Counts{{91, 3}}), 38);
}

TEST_F(TroopsWrapperTest, KeepsEnoughMoneyComingIn) {
    Configure(R"("sot":[{"i":1,"ti":{"lc":[{"r":{"m":-5}}]}},{"i":2,"ti":{"lc":[{"r":{"m":-4.9}}]}},
        {"i":3,"ti":{"lc":[{}]}}])");
    SignIn("{}");
    auto user = AppModel::EditUser();
    const auto isSafe = [&](double money, int32_t typeId) {
        user.Resources().ResourcesPerHour = Resources::FromMoney(money);
        return user.Troops().IsOperationSafe(typeId, 1);
    };
    EXPECT_FALSE(isSafe(15, 1));
    EXPECT_TRUE(isSafe(15, 2));
    EXPECT_TRUE(isSafe(9, 3));
    EXPECT_FALSE(isSafe(9, 2));
}

TEST_F(TroopsWrapperTest, EachBonusLowersWhatIsLeftOfTheUpkeep) {
    SetFeatures({"consumption_boosts_enabled"});
    Configure(R"("sot":[{"i":1,"ti":{"g":4,"lc":[{}]}}])");
    SignIn(R"({"t":1000,"ad":{"k":10,"kp":{"0":20},"tcb":{"1":2,"7":9},"rc":[{"t":9,"p":50,"d":2000}]}})");
    const auto user = AppModel::ReadUser();
    EXPECT_DOUBLE_EQ(user.Troops().GetAggregateConsumptionBonus(), 64);
    EXPECT_DOUBLE_EQ(user.Troops().GetConsumptionBonus()[TroopsGroupId::Armoured], 128);
}

TEST_F(TroopsWrapperTest, StrategicUnitsSupportTheMostUsefulFirst) {
    Configure(R"("sot":[{"i":91,"ti":{"k":0,"s":{"c":5,"a":[{"t":1,"b":2},{"t":2,"b":3}]},"lc":[{}]}}])");
    const auto group = [](int64_t units, const Counts& selected) {
        const auto taken = TroopsWrapperReadOnly::GetStrategyExistingSupportGroup(*StaticData::GetObjectType(91),
                                                                                  selected, units);
        return taken ? New<Troops>(taken)->ToString() : String("none");
    };
    const Counts selected = {{1, 4}, {2, 10}};
    EXPECT_EQ(group(2, selected), "[2:10]");
    EXPECT_EQ(group(3, selected), "[2:10][1:4]");
    EXPECT_EQ(group(1, selected), "[2:5]");
    EXPECT_EQ(group(1, nullptr), "none");
}

}
}
