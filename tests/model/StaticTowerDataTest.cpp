#include "model/config/StaticTowerData.h"

#include "base/Exception.h"
#include "json/JsonMain.h"
#include "model/config/StaticAchievementData.h"
#include "model/config/StaticConstructionData.h"
#include "model/config/StaticDefensiveInformation.h"
#include "model/config/StaticMineData.h"
#include "model/config/StaticResourcesConversionData.h"
#include "model/config/TreeElement.h"
#include "model/map/MineKindId.h"
#include "model/player/Resources.h"

namespace vantrel {
namespace {

TEST(StaticTowerData, FindsUnitSlots) {
    const auto tower = JsonMain::FromJsonStr<StaticTowerData>(
        R"({"ts":[[{"i":1}],null,[{"i":1,"p":{}},{"i":2,"p":{}}]],"tf":{"5":[{"r":1},{"r":2}]}})");
    EXPECT_TRUE(tower->GetUnitSlotById(1)->IsPayFree());
    EXPECT_TRUE(tower->GetUnitSlotById(2)->IsPaid());
    EXPECT_FALSE(tower->GetUnitSlotById(3));
    EXPECT_TRUE(tower->GetUnitSlot(0, 1));
    for (const int32_t level : {-1, 1, 3}) EXPECT_FALSE(tower->GetUnitSlot(level, 1));
    EXPECT_EQ(tower->GetFortificationLevelInfo(5, 1)->RequiredTowerLevel, 1);
    for (const int32_t level : {0, 3}) EXPECT_FALSE(tower->GetFortificationLevelInfo(5, level));
    EXPECT_FALSE(tower->GetFortificationLevelInfo(6, 1));
}

TEST(StaticMineData, TellsWhatIsMined) {
    const auto mines = JsonMain::FromJsonStr<StaticMineData>(R"({"t":[{"i":1},{"i":2,"r":3},{"i":3,"r":6}]})");
    EXPECT_EQ(mines->GetMineType(1)->Kind(), MineKindId::Artifact);
    EXPECT_EQ(mines->GetMineType(2)->Kind(), MineKindId::GoldMoney);
    EXPECT_THROW(mines->GetMineType(3)->Kind(), ArgumentException);
    EXPECT_THROW(mines->GetMineType(4), KeyNotFoundException);
}

TEST(StaticDefensiveInformation, ComparesWithTheObjectsLevel) {
    const auto info = JsonMain::FromJsonStr<StaticDefensiveInformation>(R"({"dt":{"200":{"t":1,"l":3}}})");
    EXPECT_TRUE(info->IsDefensiveObjectLevelEqualOrLess(200, 3));
    EXPECT_FALSE(info->IsDefensiveObjectLevelEqualOrLess(200, 2));
    EXPECT_FALSE(info->IsDefensiveObjectLevelEqualOrLess(201, 9));
}

TEST(StaticConstructionData, PricesWorkersFromTheSecondOn) {
    const auto workers = JsonMain::FromJsonStr<StaticConstructionData>(R"({"p":[{"g":1},{"g":2},{"g":3}]})");
    EXPECT_EQ(workers->GetMaxWorkersCount(), 4);
    EXPECT_EQ(workers->GetWorkerNextPrice(1)->GoldMoney, 1);
    EXPECT_EQ(workers->GetWorkerNextPrice(3)->GoldMoney, 3);
    EXPECT_FALSE(workers->GetWorkerNextPrice(4));
    EXPECT_TRUE(workers->GetWorkerNextUpgradePrice(0)->IsEmpty());
    EXPECT_FALSE(workers->GetWorkerNextUpgradePrice(1));
    EXPECT_EQ(workers->GetMaxWorkersUpgradeCount(), 0);
}

TEST(StaticResourcesConversionData, TellsInstantJobsApart) {
    const auto jobs =
        JsonMain::FromJsonStr<StaticResourcesConversionData>(R"({"t":[{"i":1},{"i":2,"d":0},{"i":3,"d":1}]})");
    ASSERT_EQ(jobs->GetJobsWithTime().Count(), 1);
    EXPECT_EQ(jobs->GetJobsWithTime()[0], jobs->GetType(3));
}

TEST(StaticAchievementData, CountsRobberiesOfTheLevelsBefore) {
    const auto data =
        JsonMain::FromJsonStr<StaticAchievementData>(R"({"at":[{"i":29,"l":[{"x":2},{"x":1},{"x":9}]}]})");
    const std::pair<int32_t, int32_t> cases[] = {{0, 0}, {1, 0}, {3, 2}, {4, 9}, {9, 9}};
    for (const auto& [level, most] : cases) EXPECT_EQ(data->GetMaxRobberyBonusBeforeLevel(level), most) << level;
    EXPECT_FALSE(data->GetAchievementType(1));
}

TEST(PartUtils, TranslatesOldPieces) {
    EXPECT_EQ(PartUtils::OldToNew(PartOld::Left | PartOld::Bottom), Part(195));
    EXPECT_EQ(PartUtils::OldToNew(PartOld(512)), Part(0));
    EXPECT_FALSE(PartUtils::IsExists(Part::LeftIn, Part::Left));
    EXPECT_TRUE(PartUtils::IsExists(Part::Left | Part::Top, Part::Left));
}

TEST(RoutesGroup, TakesARouteOnce) {
    auto routes = New<RoutesGroup>()->AddRoute(1, {Direction::Top, Direction::Left})->AddComplexRoute({5, 6}, {});
    EXPECT_EQ(JsonMain::ToJsonStr(routes), R"({"r":{"1":[1,2]},"c":[{"t":[5,6],"d":[]}]})");
    EXPECT_THROW(routes->AddRoute(1, {}), ArgumentException);
}

}
}
