/*
 * Parses small pieces of JSON configuration and checks the lookups built on them, mostly at their
 * edges. The tests share no state, since each one builds its own object. Two kinds of miss are
 * kept apart: most lookups answer an unknown id or level with an empty result, while an unknown
 * mine type or a repeated route throws.
 */
#include "model/config/StaticTowerData.h"

#include "base/Exception.h"
#include "model/config/StaticAchievementData.h"
#include "model/config/StaticConstructionData.h"
#include "model/config/StaticDefensiveInformation.h"
#include "model/config/StaticMineData.h"
#include "model/config/StaticResourcesConversionData.h"
#include "model/config/TreeElement.h"
#include "model/map/MineKindId.h"
#include "model/player/Resources.h"
#include "support/FromNames.h"

namespace vantrel {
namespace {

TEST(StaticTowerData, FindsUnitSlots) {
    const auto tower = FromNames<StaticTowerData>(
        R"({"TowerUnitSlotsByLevel":[[{"Id":1}],null,[{"Id":1,"Price":{}},{"Id":2,"Price":{}}]],
            "FortificationLevelInfos":{"5":[{"RequiredTowerLevel":1},{"RequiredTowerLevel":2}]}})");
    // Id 1 is free at index 0 and has a price at index 2, and the search returns the first one. An
    // empty Price object is enough to make a slot paid.
    EXPECT_TRUE(tower->GetUnitSlotById(1)->IsPayFree());
    EXPECT_TRUE(tower->GetUnitSlotById(2)->IsPaid());
    EXPECT_FALSE(tower->GetUnitSlotById(3));
    EXPECT_TRUE(tower->GetUnitSlot(0, 1));
    // Slot levels count from 0. Level -1 lies before the list, level 1 is the null entry and level
    // 3 is past the end.
    for (const int32_t level : {-1, 1, 3}) EXPECT_FALSE(tower->GetUnitSlot(level, 1));
    EXPECT_EQ(tower->GetFortificationLevelInfo(5, 1)->RequiredTowerLevel, 1);
    // Fortification levels count from 1, so two entries cover levels 1 and 2.
    for (const int32_t level : {0, 3}) EXPECT_FALSE(tower->GetFortificationLevelInfo(5, level));
    EXPECT_FALSE(tower->GetFortificationLevelInfo(6, 1));
}

TEST(StaticMineData, TellsWhatIsMined) {
    const auto mines = FromNames<StaticMineData>(
        R"({"MineTypes":[{"TypeId":1},{"TypeId":2,"ResourceType":3},{"TypeId":3,"ResourceType":6}]})");
    EXPECT_EQ(mines->GetMineType(1)->Kind(), MineKindId::Artifact);
    EXPECT_EQ(mines->GetMineType(2)->Kind(), MineKindId::GoldMoney);
    // A missing ResourceType means artifacts, but a resource that has no mine kind is an error.
    EXPECT_THROW(mines->GetMineType(3)->Kind(), ArgumentException);
    EXPECT_THROW(mines->GetMineType(4), KeyNotFoundException);
}

TEST(StaticDefensiveInformation, ComparesWithTheObjectsLevel) {
    const auto info =
        FromNames<StaticDefensiveInformation>(R"({"DefensiveObjectIdToTypeAndLevel":{"200":{"Type":1,"Level":3}}})");
    EXPECT_TRUE(info->IsDefensiveObjectLevelEqualOrLess(200, 3));
    EXPECT_FALSE(info->IsDefensiveObjectLevelEqualOrLess(200, 2));
    // An unknown object fails the comparison however high the level is.
    EXPECT_FALSE(info->IsDefensiveObjectLevelEqualOrLess(201, 9));
}

TEST(StaticConstructionData, PricesWorkersFromTheSecondOn) {
    const auto workers =
        FromNames<StaticConstructionData>(R"({"ExtraWorkerPrices":[{"GoldMoney":1},{"GoldMoney":2},{"GoldMoney":3}]})");
    // The first worker has no price, so three prices allow four workers. With n workers the next
    // price is entry n - 1, and with four there is none.
    EXPECT_EQ(workers->GetMaxWorkersCount(), 4);
    EXPECT_EQ(workers->GetWorkerNextPrice(1)->GoldMoney, 1);
    EXPECT_EQ(workers->GetWorkerNextPrice(3)->GoldMoney, 3);
    EXPECT_FALSE(workers->GetWorkerNextPrice(4));
    // Without configured upgrades, the price after 0 upgrades is empty but present, and after 1 it
    // is missing.
    EXPECT_TRUE(workers->GetWorkerNextUpgradePrice(0)->IsEmpty());
    EXPECT_FALSE(workers->GetWorkerNextUpgradePrice(1));
    EXPECT_EQ(workers->GetMaxWorkersUpgradeCount(), 0);
}

TEST(StaticResourcesConversionData, TellsInstantJobsApart) {
    const auto jobs = FromNames<StaticResourcesConversionData>(
        R"({"ConversionJobTypes":[{"Id":1},{"Id":2,"DurationHours":0},{"Id":3,"DurationHours":1}]})");
    // A missing duration and a duration of 0 both mean an instant job. The assertion stops the
    // test before it would index an empty list.
    ASSERT_EQ(jobs->GetJobsWithTime().Count(), 1);
    EXPECT_EQ(jobs->GetJobsWithTime()[0], jobs->GetType(3));
}

TEST(StaticAchievementData, CountsRobberiesOfTheLevelsBefore) {
    const auto data = FromNames<StaticAchievementData>(
        R"({"AchievementTypes":[
                {"TypeId":29,"LevelInfos":[{"RobberyCounter":2},{"RobberyCounter":1},{"RobberyCounter":9}]}]})");
    // The result is the highest counter of the levels below the given one, not the latest. Level 3
    // sees 2 and 1 and gives 2, and level 4 also sees 9.
    const std::pair<int32_t, int32_t> cases[] = {{0, 0}, {1, 0}, {3, 2}, {4, 9}, {9, 9}};
    for (const auto& [level, most] : cases) EXPECT_EQ(data->GetMaxRobberyBonusBeforeLevel(level), most) << level;
    EXPECT_FALSE(data->GetAchievementType(1));
}

TEST(RoutesGroup, TakesARouteOnce) {
    auto routes = New<RoutesGroup>()->AddRoute(1, {Direction::Top, Direction::Left})->AddComplexRoute({5, 6}, {});
    EXPECT_EQ(ToNames(routes), R"({"Routes":{"1":[1,2]},"ComplexRoutes":[{"TechIds":[5,6],"Directions":[]}]})");
    // The id alone decides what a duplicate is, even when the new route has no directions.
    EXPECT_THROW(routes->AddRoute(1, {}), ArgumentException);
}

}
}
