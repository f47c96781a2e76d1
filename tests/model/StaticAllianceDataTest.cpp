/*
 * Checks the lookups and rules of alliance configuration: city levels and resource packs, the
 * activity bonus a day has earned, and the sum of tactics bonuses. The city is read from JSON and
 * needs Cache() before it is queried; the activity data is queried straight after reading. Several
 * inputs hold ties or repeated entries to pin down which one is chosen.
 */
#include "model/config/StaticAllianceData.h"

#include "base/Exception.h"
#include "model/alliance/AllianceActivityDayHistory.h"
#include "model/alliance/AllianceCityTypes.h"
#include "model/config/AllianceActivityStaticData.h"
#include "model/config/AllianceTacticsBonuses.h"
#include "model/config/StaticAllianceCityData.h"
#include "model/player/Resources.h"
#include "support/FromNames.h"

namespace vantrel {
namespace {

// City levels count from 1, so with four entries level 4 is the last one, and levels 0 and 5 give
// null.
TEST(StaticAllianceCityData, FindsLevelsAndPacks) {
    const auto city = FromNames<StaticAllianceCityData>(R"({"TechnologyTypes":[{"Id":7}],
        "CityLevelInfos":[
            {"MinDowngradeLevel":0},{"MinDowngradeLevel":2},{"MinDowngradeLevel":2},{"MinDowngradeLevel":1}],
        "ResourcePacks":[
            {"Price":{"GoldMoney":5},"AllianceResources":{"Cash":1}},
            {"Price":{"GoldMoney":5},"AllianceResources":{"Cash":1,"TechPoints":1}},
            {"Price":{"GoldMoney":5},"AllianceResources":{"TechPoints":1}}]})");
    city->Cache();
    EXPECT_FALSE(city->GetCityLevelInfo(0));
    EXPECT_EQ(city->GetCityLevelInfo(4)->MinDowngradeLevel, 1);
    EXPECT_FALSE(city->GetCityLevelInfo(5));
    // The entries hold 0, 2, 2 and 1. Zero and the repeated 2 drop out, which leaves two levels
    // with 2 in front.
    ASSERT_EQ(city->DowngradeLevels().Count(), 2);
    EXPECT_EQ(city->DowngradeLevels()[0], 2);
    EXPECT_TRUE(city->GetTechnologyType(7));
    const auto price = Resources::FromGoldMoney(5);
    EXPECT_EQ(city->GetResourcePack(*price, AllianceResourcePackType::Cash), city->ResourcePacks[0]);
    // The three packs cost the same, so the price alone cannot decide. The mixed pack at position
    // 1 also holds TechPoints, but the pack with nothing else is chosen.
    EXPECT_EQ(city->GetResourcePack(*price, AllianceResourcePackType::TechPoints), city->ResourcePacks[2]);
    EXPECT_FALSE(city->GetResourcePack(*Resources::FromGoldMoney(6), AllianceResourcePackType::Cash));
    // Here the mixed pack does count, and in both lists: positions 0 and 1 hold cash, 1 and 2 hold
    // tech points.
    EXPECT_EQ(city->GetCashPacks().Count(), 2);
    EXPECT_EQ(city->GetTechPointsPacks().Count(), 2);

    // Pairs of level and expected look, with 4 and 5 on either side of a step. The negative level
    // gets the same look as level 17.
    const std::pair<int32_t, int32_t> looks[] = {{0, 0}, {4, 0}, {5, 1}, {12, 2}, {16, 3}, {17, 4}, {-1, 4}};
    for (const auto& [level, look] : looks) EXPECT_EQ(city->GetCityStateByLevel(level), look) << level;
}

// A bonus needs both its percentage and its alliance size to be reached.
TEST(AllianceActivityStaticData, GivesTheBestBonusEarned) {
    const auto activity = FromNames<AllianceActivityStaticData>(
        R"({"BonusInfos":[
                {"RequiredActivityPercent":50,"RequiredAllianceSize":10},
                {"RequiredActivityPercent":50,"RequiredAllianceSize":20},
                {"RequiredActivityPercent":70,"RequiredAllianceSize":30},
                {"RequiredActivityPercent":50,"RequiredAllianceSize":20}]})");
    const auto bonusOf = [&](int32_t percent, int32_t size) {
        const auto day = New<AllianceActivityDayHistory>();
        day->ActivityPercent = percent;
        day->AllianceSize = size;
        // Turns the bonus into its position in the list; -1 means that none was earned.
        return activity->BonusInfos.IndexOf(activity->GetBonusInfo(*day));
    };
    // Entries 0, 1 and 3 are reached. Size 20 beats size 10, and of the equal entries 1 and 3 the
    // first is taken.
    EXPECT_EQ(bonusOf(60, 25), 1);
    // 80 percent would be enough for entry 2, but it needs 30 members and there are 25.
    EXPECT_EQ(bonusOf(80, 25), 1);
    EXPECT_EQ(bonusOf(80, 30), 2);
    EXPECT_EQ(bonusOf(40, 25), -1);
}

// An absent maximum is not treated as zero: if one side has none, the sum has none, while
// BuffsCount is still added.
TEST(AllianceTacticsBonuses, SumHasAMaximumWhereBothHaveOne) {
    const auto bonuses = [](std::optional<int32_t> max) {
        auto result = New<AllianceTacticsBonuses>();
        result->BuffsCount = 1;
        result->MaxDebuffsNumber = max;
        return result;
    };
    EXPECT_EQ((*bonuses(3) + *bonuses(4))->MaxDebuffsNumber, 7);
    EXPECT_EQ((*bonuses(3) + *bonuses({}))->MaxDebuffsNumber, std::nullopt);
    EXPECT_EQ((*bonuses(3) + *bonuses({}))->BuffsCount, 2);
    EXPECT_FALSE(bonuses({})->IsNegative());
    // A negative maximum is enough to make the bonuses negative, although BuffsCount is 1.
    EXPECT_TRUE(bonuses(-1)->IsNegative());
}

}
}
