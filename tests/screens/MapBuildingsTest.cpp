#include "support/PlayerFixture.h"

#include "model/economy/ExternalBuilding.h"
#include "model/map/Location.h"
#include "model/map/LocationTowerData.h"
#include "model/player/Resources.h"
#include "screens/externalbuildings/ExternalBuildingsHelper.h"
#include "screens/towers/TowerStage.h"

namespace vantrel {
namespace {

using MapBuildingsTest = PlayerFixture;

TEST_F(MapBuildingsTest, AllPartsOfAPriceTogetherPayForTheNextLevel) {
    SetFeatures(List<String>{"tower_resources_sendings_count:7"});
    Configure(
        R"("sot":[],"td":{"u":[{"m":1000,"u":1000,"t":1000}],"c":[60],"t":2,"tf":{"0":[{"t":{"m":100,"u":100,"t":100},"u":60}]}})");
    const auto tower = JsonMain::FromJsonStr<Location>(R"({"i":1,"g":{"td":{"l":1}}})");
    const auto part = TowerStage::Of(*tower, {}).Price * (1.0 / 7);
    for (int32_t given = 0; given <= 7; ++given) {
        const auto stage = TowerStage::Of(*tower, {});
        EXPECT_EQ(stage.GivenParts, given);
        EXPECT_EQ(stage.IsPaid(), given == 7);
        tower->GameData->TowerData->AddResources(*part);
    }
    tower->GameData->TowerData->Level = 2;
    EXPECT_TRUE(TowerStage::Of(*tower, {}).IsLast());

    const auto unbegun = TowerStage::Of(*tower, TowerFortificationTypeId::Infantry);
    EXPECT_EQ(std::tuple(unbegun.Level, unbegun.GivenParts, unbegun.MaxLevel), std::tuple(0, 0, 1));
}

TEST_F(MapBuildingsTest, ABuildingsStatusTellsWhatIsGoingOn) {
    using enum BuildingStatus;
    struct Case {
        const char* building;
        BuildingStatus status;
        bool endsByItself;
    };
    for (const auto& [building, status, endsByItself] : std::initializer_list<Case>{
             {R"({"c":{}})", None, false},
             {R"({"s":1,"c":{"f":9000000000000}})", Building, true},
             {R"({"b":1,"c":{"l":2}})", InStorage, false},
             {R"({"s":1,"b":1,"c":{"l":2}})", Broken, false},
             {R"({"s":1,"b":1,"d":1,"c":{"l":2,"f":9000000000000}})", Repairing, true},
             {R"({"s":1,"d":1,"c":{"l":2}})", Deploying, true},
             {R"({"s":1,"l":5,"c":{"l":2}})", Pending, false},
             {R"({"s":1,"c":{"l":2,"f":9000000000000}})", Upgrading, true},
             {R"({"s":1,"c":{"l":2}})", Deployed, false}}) {
        const auto found = ExternalBuildingsHelper::UpdateStatus(JsonMain::FromJsonStr<ExternalBuilding>(building));
        EXPECT_EQ(std::pair(found.Status, found.IsNeedSubscribe), std::pair(status, endsByItself)) << building;
    }
}

TEST_F(MapBuildingsTest, OnlyOwnersOfAboutThePlayersLevelBringAPrize) {
    for (const auto& [level, least] : std::initializer_list<std::pair<int32_t, int32_t>>{
             {1, 0}, {19, 0}, {20, 10}, {35, 25}, {36, 25}, {39, 25}, {40, 25}, {55, 40}, {60, 40}, {61, 41}})
        EXPECT_EQ(ExternalBuildingsHelper::GetMinAtackableUserLevel(level), least) << level;
}

}
}
