/*
 * Checks how long construction, research, training and demolition take, and how running work is
 * rescheduled when the speed changes. Start builds a fresh game state in which every object type
 * needs 3600 seconds for each of its two levels, so an expected time shows directly which bonus or
 * rule was applied. The tests then either ask for a duration through Seconds, or let the
 * construction data write a finish time into a building and read it back.
 */
#include "model/config/SceneObjectType.h"
#include "model/player/ConstructionData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/SceneObject.h"
#include "model/sector/SectorWrapper.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

// These are the ids of the object types that Start configures, so the two have to be changed
// together.
constexpr int32_t Infantry = 1;
constexpr int32_t Bank = 109;
constexpr int32_t Factory = 200;
constexpr int32_t Technology = 300;

class ConstructionTimesTest : public PlayerFixture {
protected:
    // The configuration and state arguments are pasted in behind other JSON members, so a text
    // that isn't empty has to begin with a comma. The returned reference belongs to the player of
    // this call, so don't keep it across another Start.
    static ConstructionData& Start(const std::string& construction, const std::string& configuration = "",
                                   const char* feature = "", const std::string& state = "") {
        // One test may call Start several times, and without the reset the earlier player and
        // settings could leak into the next case.
        AppModel::Reset();
        const std::string hour =
            R"("SaleableInfo":{"LevelInfos":[
                   {"ConstructionSeconds":3600,"DestructionSeconds":60},
                   {"ConstructionSeconds":3600,"DestructionSeconds":60}]})";
        Configure(
            R"("BankAndWarehousePriceAndTimeFactor":2.5,"ConstructionData":{"ExtraWorkerPrices":[]},
               "SceneObjectTypes":[{"Id":1,"TroopsInfo":{},)" +
            hour + R"(},{"Id":109,"BuildingInfo":{"GroupId":0},)" + hour + R"(},{"Id":300,"TechnologyInfo":{},)" +
            hour +
            R"(},
               {"Id":200,
                "BuildingInfo":{
                    "GroupId":0,
                    "LevelInfos":[
                        {"BuildingAcceleration":10,"TroopsMovedToBunkerAfterFinished":{"0":70}},
                        {"BuildingAcceleration":20,"TroopsMovedToBunkerAfterFinished":{"0":50}}]},)" +
            hour + "}]" + configuration);
        SetFeatures({feature});
        SignIn(("{\"Account\":{\"Resources\":{}},\"ConstructionData\":" + construction + state + "}").c_str());
        return *AppModel::ReadUser().ConstructionData();
    }
    // The level counts from 0 and is the one that the work starts from, so level 0 reads the first
    // entry of LevelInfos.
    static double Seconds(const ConstructionData& data, int32_t typeId, int32_t level = 0, int32_t count = 1) {
        return TimeSpan(data.GetConstructionTicks(*StaticData::GetObjectType(typeId), level, count)).TotalSeconds();
    }
};

TEST_F(ConstructionTimesTest, WorkIsAsFastAsTheBonusesAndSpecialRulesSay) {
    // A bonus of 25% normally raises the speed: 3600 / 1.25 = 2880. With BonusReducesTime it is
    // taken off the time instead: 3600 * 0.75 = 2700.
    EXPECT_EQ(Seconds(Start(R"({"BuildingAcceleration":25})"), Factory), 2880);
    EXPECT_EQ(Seconds(Start(R"({"BuildingAcceleration":25})", R"(,"BonusReducesTime":true)"), Factory), 2700);
    EXPECT_EQ(Seconds(Start("{}"), Bank, 0, 2), 7200);
    // Only the levels 0 and 1 are configured, and a level beyond them takes no time instead of
    // failing.
    EXPECT_EQ(Seconds(Start("{}"), Factory, 2), 0);

    // The fast training sets a fixed time. A bonus of 100% on 3600 seconds would give 1800, not 3.
    // With the feature the fixed time drops to 1 second.
    EXPECT_EQ(Seconds(Start(R"({"BuildTrooperFaster":true,"TroopsAcceleration":{"1":100}})"), Infantry), 3);
    EXPECT_EQ(Seconds(Start(R"({"BuildTrooperFaster":true})", "", "claimed_troops_orders_2_enabled"), Infantry), 1);
    EXPECT_EQ(Seconds(Start("{}"), Infantry), 3600);

    const auto& data = Start(R"({"ResearchAcceleration":100})", "", "research_technology_acceleration_disabled");
    // The feature takes the acceleration away from the first level only. From level 1 on, the
    // bonus of 100% halves the time to 1800.
    EXPECT_EQ(Seconds(data, Technology, 0), 3600);
    EXPECT_EQ(Seconds(data, Technology, 1), 1800);
}

TEST_F(ConstructionTimesTest, WorkEndsAtAWholeSecond) {
    const auto& data = Start("{}");
    const auto building = New<SceneObject>();
    building->TypeId = Factory;
    const DateTime start = DateTime::FromUnixMilliseconds(300);
    data.SetConstructionPeriod(*building, start, false, 1);
    // The start at 0.3 seconds plus 3600 gives 3600.3, which is rounded up to 3601.
    EXPECT_EQ(building->ConstructionInfo->ConstructionFinishTime, DateTime::FromUnixMilliseconds(3'601'000));
    data.SetConstructionPeriod(*building, start, true, 1);
    // Work that is finished at once keeps the exact start time, without rounding.
    EXPECT_EQ(building->ConstructionInfo->ConstructionFinishTime, start);
    // The given 10 seconds replace the configured time: 10.3 is rounded up to 11. Without a value
    // the 60 seconds of DestructionSeconds apply, and 60.3 becomes 61.
    data.SetDestructionPeriod(*building, start, 10);
    EXPECT_EQ(building->ConstructionInfo->ConstructionFinishTime, DateTime::FromUnixMilliseconds(11'000));
    data.SetDestructionPeriod(*building, start, {});
    EXPECT_EQ(building->ConstructionInfo->ConstructionFinishTime, DateTime::FromUnixMilliseconds(61'000));
}

TEST_F(ConstructionTimesTest, WhatRunsGoesOnAtTheNewSpeed) {
    // Building 1 speeds up the work by 10%. The construction of building 2 still takes 100 minutes.
    auto& data = Start(
        "{}", "", "",
        R"(,"Sector":{"SectorScene":{"SceneObjects":[
               {"Id":1,"TypeId":200,"BuildingInfo":{},"ConstructionInfo":{"Level":1}},
               {"Id":2,"TypeId":200,"BuildingInfo":{},
                "ConstructionInfo":{"Level":0,"ConstructionStartTime":1,"ConstructionFinishTime":6000000}}]}})");
    auto user = AppModel::EditUser();
    // This holds the building's own ConstructionInfo, so the new finish time shows up here without
    // another lookup.
    const auto running = user.Sector().GetBuilding(2)->ConstructionInfo;
    data.UpdateAcceleration(user, DateTime::FromUnixMilliseconds(0));
    EXPECT_EQ(data.BuildingAcceleration, 10);
    // The remaining 6000 seconds are divided by 1.1, which gives 5454.5, rounded up to 5455.
    EXPECT_EQ(running->ConstructionFinishTime, DateTime::FromUnixMilliseconds(5'455'000));
    // The speed is already 10, so a repeated update must not shorten the work a second time.
    data.UpdateAcceleration(user, DateTime::FromUnixMilliseconds(0));
    EXPECT_EQ(running->ConstructionFinishTime, DateTime::FromUnixMilliseconds(5'455'000));

    EXPECT_FALSE(data.TroopsQueueHoursLimit);
    // Building 2 is still at level 0 and adds nothing, so the 70 comes from building 1 alone.
    EXPECT_EQ(data.GetTroopsMoveToBunkerPercentage(0), 70);
    running->Level = 2;
    data.UpdateAcceleration(user, DateTime::FromUnixMilliseconds(0));
    // At level 2 the second building adds its 50. Together with 70 that exceeds 100, where the
    // percentage is capped.
    EXPECT_EQ(data.GetTroopsMoveToBunkerPercentage(0), 100);
}

}
}
