#include "model/config/SceneObjectType.h"
#include "model/player/ConstructionData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/SceneObject.h"
#include "model/sector/SectorWrapper.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

constexpr int32_t Infantry = 1;
constexpr int32_t Bank = 109;
constexpr int32_t Factory = 200;
constexpr int32_t Technology = 300;

class ConstructionTimesTest : public PlayerFixture {
protected:
    static ConstructionData& Start(const std::string& construction, const std::string& configuration = "",
                                   const char* feature = "", const std::string& state = "") {
        AppModel::Reset();
        const std::string hour = R"("si":{"lc":[{"c":3600,"d":60},{"c":3600,"d":60}]})";
        Configure(R"("bw":2.5,"sc":{"p":[]},"sot":[{"i":1,"ti":{},)" + hour + R"(},{"i":109,"bi":{"g":0},)" + hour +
                  R"(},{"i":300,"ci":{},)" + hour +
                  R"(},{"i":200,"bi":{"g":0,"lc":[{"c":10,"tb":{"0":70}},{"c":20,"tb":{"0":50}}]},)" + hour + "}]" +
                  configuration);
        SetFeatures({feature});
        SignIn(("{\"a\":{\"r\":{}},\"ad\":" + construction + state + "}").c_str());
        return *AppModel::ReadUser().ConstructionData();
    }
    static double Seconds(const ConstructionData& data, int32_t typeId, int32_t level = 0, int32_t count = 1) {
        return TimeSpan(data.GetConstructionTicks(*StaticData::GetObjectType(typeId), level, count, false))
            .TotalSeconds();
    }
};

TEST_F(ConstructionTimesTest, WorkIsAsFastAsTheBonusesAndSpecialRulesSay) {
    EXPECT_EQ(Seconds(Start(R"({"b":25})"), Factory), 2880);
    EXPECT_EQ(Seconds(Start(R"({"b":25})", R"(,"brt":true)"), Factory), 2700);
    EXPECT_EQ(Seconds(Start("{}"), Bank, 0, 2), 7200);
    EXPECT_EQ(Seconds(Start("{}"), Factory, 2), 0);

    EXPECT_EQ(Seconds(Start(R"({"f":true,"t":{"1":100}})"), Infantry), 3);
    EXPECT_EQ(Seconds(Start(R"({"f":true})", "", "claimed_troops_orders_2_enabled"), Infantry), 1);
    EXPECT_EQ(Seconds(Start("{}"), Infantry), 3600);

    const auto& data = Start(R"({"r":100})", "", "research_technology_acceleration_disabled");
    EXPECT_EQ(Seconds(data, Technology, 0), 3600);
    EXPECT_EQ(Seconds(data, Technology, 1), 1800);
}

TEST_F(ConstructionTimesTest, WorkEndsAtAWholeSecond) {
    const auto& data = Start("{}");
    const auto building = New<SceneObject>();
    building->TypeId = Factory;
    const DateTime start = DateTime::FromUnixMilliseconds(300);
    data.SetConstructionPeriod(*building, start, false, 1);
    EXPECT_EQ(building->ConstructionInfo->ConstructionFinishTime, DateTime::FromUnixMilliseconds(3'601'000));
    data.SetConstructionPeriod(*building, start, true, 1);
    EXPECT_EQ(building->ConstructionInfo->ConstructionFinishTime, start);
    data.SetDestructionPeriod(*building, start, 10);
    EXPECT_EQ(building->ConstructionInfo->ConstructionFinishTime, DateTime::FromUnixMilliseconds(11'000));
    data.SetDestructionPeriod(*building, start, {});
    EXPECT_EQ(building->ConstructionInfo->ConstructionFinishTime, DateTime::FromUnixMilliseconds(61'000));
}

TEST_F(ConstructionTimesTest, WhatRunsGoesOnAtTheNewSpeed) {
    // The one at level 1 brings 10 %, and another one is being built for 100 minutes more.
    auto& data = Start("{}", "", "", R"(,"sd":{"s":{"o":[{"i":1,"t":200,"bi":{},"c":{"l":1}},
        {"i":2,"t":200,"bi":{},"c":{"l":0,"s":1,"f":6000000}}]}})");
    auto user = AppModel::EditUser();
    const auto running = user.Sector().GetBuilding(2)->ConstructionInfo;
    data.UpdateAcceleration(user, DateTime::FromUnixMilliseconds(0));
    EXPECT_EQ(data.BuildingAcceleration, 10);
    EXPECT_EQ(running->ConstructionFinishTime, DateTime::FromUnixMilliseconds(5'455'000));
    data.UpdateAcceleration(user, DateTime::FromUnixMilliseconds(0));
    EXPECT_EQ(running->ConstructionFinishTime, DateTime::FromUnixMilliseconds(5'455'000));

    EXPECT_FALSE(data.TroopsQueueHoursLimit);
    EXPECT_EQ(data.GetTroopsMoveToBunkerPercentage(0), 70);
    running->Level = 2;
    data.UpdateAcceleration(user, DateTime::FromUnixMilliseconds(0));
    EXPECT_EQ(data.GetTroopsMoveToBunkerPercentage(0), 100);
}

}
}
