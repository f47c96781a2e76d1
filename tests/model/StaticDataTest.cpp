/*
 * Checks how a game configuration is published, validated and queried. StaticData::SetCurrent
 * makes a configuration current for the whole process and applies the feature switches, which
 * decide on some of the checks and lookups. After that, static methods answer from the current
 * configuration, and the returned object offers lookups of its own. The tests publish small JSON
 * fragments through the fixture, which supplies the required members and clears the current
 * configuration after each test.
 */
#include "model/config/StaticData.h"

#include "base/Exception.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticInventoryData.h"
#include "model/config/StaticUserLevelData.h"
#include "model/army/TroopsGroupId.h"
#include "model/config/TreeElement.h"
#include "model/heroes/InventorySlotInfo.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemTypeId.h"
#include "model/player/Resources.h"
#include "model/player/UserPrize.h"
#include "model/quests/InventoryItemTier.h"
#include "support/FromNames.h"

namespace vantrel {
namespace {

using Ids = std::vector<int32_t>;

// A hash set has no fixed order, so the ids are sorted before they are compared.
Ids Sorted(const HashSet<int32_t>& set) {
    Ids ids(set.begin(), set.end());
    std::sort(ids.begin(), ids.end());
    return ids;
}
// Keeps the order of the list, so comparisons through it check the order as well as the content.
Ids Of(const List<int32_t>& list) { return {list.begin(), list.end()}; }

class StaticDataTest : public testing::Test {
protected:
    // The current configuration is shared by the process. Without this reset it would leak into
    // the next test, and the test that expects none would depend on the run order.
    ~StaticDataTest() override { StaticData::SetCurrent(nullptr, {}); }

    /// Publishes a configuration with the required members and `more`.
    static Ref<const StaticData> Publish(const std::string& more, const StaticDataFeatures& features = {}) {
        // `more` is placed between a comma and the closing brace, so it must hold at least one
        // member and must not end with a comma. A second call replaces the configuration of the
        // first.
        StaticData::SetCurrent(
            FromNames<StaticData>(R"({"AllianceData":{},"KnownUsersData":{"MaxCaravansCapacityBoost":5},)" + more +
                                  "}"),
            features);
        return StaticData::Current();
    }
};

// Without a configuration the lookups answer with null objects and null lists instead of failing.
TEST_F(StaticDataTest, LooksNothingUpBeforeTheFirstSignIn) {
    const auto type = New<SceneObjectType>();
    EXPECT_FALSE(StaticData::Current());
    EXPECT_FALSE(StaticData::GetWeeklyRatingGoldMoneyPrize(0));
    EXPECT_TRUE(StaticData::GetDependedTypes(*type).IsNull());
    EXPECT_TRUE(StaticData::GetDependentBuildings(*type, 1).IsNull());
}

// Object levels count from 1, while weekly prizes are found by a position that starts at 0.
TEST_F(StaticDataTest, ReadsTypesAndKeepsDefaults) {
    const auto data = Publish(R"("SceneObjectTypes":[
            {"Id":110,"Name":{"Value":"Center"},
             "SaleableInfo":{"LevelInfos":[
                 {"Price":{"Titanite":200,"Money":1.5},"ConstructionSeconds":60},{"ConstructionSeconds":90}]},
             "BuildingInfo":{"LevelInfos":[{"CaravanQuantity":2}]}},
            {"Id":111,"SaleableInfo":{"Limit":0}}],
        "WeeklyRatingPrizes":[{"Experience":10},{"Experience":20}],
        "QuestData":{"TutorialQuestMinPrototypeId":10,"TutorialQuestMaxPrototypeId":20},
        "FortificationBuildingsByLevel":{"2":[{"TypeId":7,"SlotId":3}]})");
    const auto center = StaticData::GetObjectType(110);
    EXPECT_EQ(center->SaleableInfo->GetLevelInfo(1)->Price->Titanite, 200);
    EXPECT_EQ(center->SaleableInfo->GetLevelInfo(2)->ConstructionSeconds, 90);
    EXPECT_FALSE(center->SaleableInfo->GetLevelInfo(0));
    EXPECT_FALSE(center->SaleableInfo->GetLevelInfo(3));
    // An absent limit means no limit, whereas the explicit 0 of type 111 stays 0.
    EXPECT_EQ(center->SaleableInfo->Limit, SaleableTypeInfo::NoLimit);
    EXPECT_EQ(StaticData::GetObjectType(111)->SaleableInfo->Limit, 0);
    EXPECT_FALSE(StaticData::GetObjectType(112));
    // The JSON does not set this bonus, so 50 is its default.
    EXPECT_EQ(data->LoyaltyProgramGoldMoneyBonus, 50);

    // Position 1 is the second prize. Positions -1 and 2 lie outside the two entries and give
    // null.
    EXPECT_EQ(StaticData::GetWeeklyRatingGoldMoneyPrize(1)->Experience, 20);
    EXPECT_FALSE(StaticData::GetWeeklyRatingGoldMoneyPrize(-1));
    EXPECT_FALSE(StaticData::GetWeeklyRatingGoldMoneyPrize(2));
    // Both ends of the range from 10 to 20 belong to the tutorial.
    EXPECT_TRUE(data->IsTutorialQuest(10) && data->IsTutorialQuest(20));
    EXPECT_FALSE(data->IsTutorialQuest(21));
    // With only the lower end given, 15 is not taken for a tutorial quest.
    EXPECT_FALSE(
        Publish(R"("SceneObjectTypes":[],"QuestData":{"TutorialQuestMinPrototypeId":10})")->IsTutorialQuest(15));
}

// Static lookups switch to the new configuration at once, while references taken earlier keep the
// old one and its types alive and unchanged.
TEST_F(StaticDataTest, ReplacesAConfigurationUnderItsReaders) {
    const auto first = Publish(R"("SceneObjectTypes":[{"Id":1}])");
    const auto type = StaticData::GetObjectType(1);
    Publish(R"("SceneObjectTypes":[{"Id":2}])");
    EXPECT_FALSE(StaticData::GetObjectType(1));
    EXPECT_EQ(type->Id, 1);
    EXPECT_EQ(first->SceneObjectTypes.Count(), 1);
}

// SetCurrent throws for configurations that lack a required part or give a lookup two answers for
// one key.
TEST_F(StaticDataTest, RefusesContradictions) {
    const struct {
        const char* what;
        const char* json;
        // Some rules apply only when their feature is on. For example, absent VIP levels are
        // refused with Vip set, but other tests publish without them when it is off.
        StaticDataFeatures features;
    } cases[] = {
        {"no types", R"({"AllianceData":{},"KnownUsersData":{}})", {}},
        {"no alliance rules", R"({"SceneObjectTypes":[],"KnownUsersData":{}})", {}},
        {"no VIP levels", R"({"SceneObjectTypes":[],"AllianceData":{},"KnownUsersData":{}})", {.Vip = true}},
        {"a repeated type", R"({"SceneObjectTypes":[{"Id":1},{"Id":1}],"AllianceData":{},"KnownUsersData":{}})", {}},
        {"a repeated skill",
         R"({"SceneObjectTypes":[],"AllianceData":{},"KnownUsersData":{},
             "SkillData":{"SkillTypes":[{"Id":1},{"Id":1}]}})",
         {.Skills = true}},
        {"one drawing for two",
         R"({"SceneObjectTypes":[],"AllianceData":{},"KnownUsersData":{},"TechnologyIdToDrawingIdMap":{"1":5,"2":5}})",
         {.TechnologyToDrawingMap = true}},
        {"troops in two tiers",
         R"({"SceneObjectTypes":[{"Id":1,"TroopsInfo":{"GroupId":0}}],"AllianceData":{},"KnownUsersData":{},
             "TroopsTiersData":{"TroopsTiers":[
                 {"Id":1,"AffectedTroopsTypeIds":[1]},{"Id":2,"AffectedTroopsTypeIds":[1]}]}})",
         {.TroopsLevels = true}},
        {"a repeated item",
         R"({"SceneObjectTypes":[],"AllianceData":{},"KnownUsersData":{},
             "BlackMarketData":{"Items":[{"Id":1},{"Id":1}]}})",
         {}},
        {"an unknown chest",
         R"({"SceneObjectTypes":[],"AllianceData":{},"KnownUsersData":{},
             "BlackMarketData":{"Items":[{"Id":9003,"IsComplex":true,"InventoryKeyData":{},"InventoryItemData":{}}]}})",
         {}},
    };
    for (const auto& each : cases) {
        // Names the case in a failure message, since the cases share the same checks.
        SCOPED_TRACE(each.what);
        const auto data = FromNames<StaticData>(each.json);
        EXPECT_THROW(StaticData::SetCurrent(data, each.features), Exception);
        // The data becomes current before the checks finish, so after the exception Current()
        // returns the refused configuration, not the one before it.
        EXPECT_EQ(StaticData::Current().Get(), data.Get());
    }
}

// The totals take the last level of a type or of the VIP list, not the greatest: 10 percent rather
// than 99 for type 1. A building's value is multiplied by its limit.
TEST_F(StaticDataTest, LimitsCaravans) {
    // Only objects for sale count. Buildings count only if their number is limited.
    const char* types = R"("CaravanCapacity":1000,
        "SceneObjectTypes":[
            {"Id":1,"SaleableInfo":{"Limit":2},
             "BuildingInfo":{"LevelInfos":[
                 {"CaravanCapacityPercent":99,"CaravanQuantity":9},{"CaravanCapacityPercent":10,"CaravanQuantity":1}]}},
            {"Id":2,"SaleableInfo":{},
             "BuildingInfo":{"LevelInfos":[{"CaravanCapacityPercent":50,"CaravanQuantity":50}]}},
            {"Id":3,"SaleableInfo":{},"TechnologyInfo":{"LevelInfos":[{"CaravanQuantity":3}]}},
            {"Id":4,"TechnologyInfo":{"LevelInfos":[{"CaravanCapacityPercent":50,"CaravanQuantity":50}]}}],
        "VipData":{"VipLevels":[{"CaravanCapacityBonus":99},{"CaravanCapacityBonus":15}]})";
    // Two buildings at 10 percent give 20, the boost from KnownUsersData adds 5 and the last VIP
    // level 15. That is 40 percent on top of 1000.
    EXPECT_DOUBLE_EQ(Publish(types, {.Vip = true})->MaxCaravanCapacity(), 1400);
    // With the Vip feature off its 15 percent are ignored, although VipData is present, and 25
    // percent remain.
    EXPECT_DOUBLE_EQ(Publish(types)->MaxCaravanCapacity(), 1250);
    // Two buildings with one caravan each and three from technology 3 make 5. Type 2 has no limit
    // and type 4 is not for sale, so their 50 do not count.
    EXPECT_EQ(Publish(types)->MaxCaravanQuantity(), 5);
}

// Without the mapping feature a drawing id is the technology id plus 100. With it, only the
// configured map counts.
TEST_F(StaticDataTest, PairsDrawingsWithTechnologies) {
    Publish(R"("SceneObjectTypes":[{"Id":1105}])");
    EXPECT_EQ(StaticData::GetDrawingId(1005), 1105);
    EXPECT_EQ(StaticData::GetTechnologyId(1105), 1005);
    // This returns the object type and not just the id, so type 1105 has to be in the
    // configuration.
    EXPECT_EQ(StaticData::GetDrawingForTechnology(1005)->Id, 1105);
    Publish(R"("SceneObjectTypes":[])", {.TechnologyToDrawingMap = true});
    // The feature is on but there is no map. The answer is 0, with no fallback to the distance of
    // 100.
    EXPECT_EQ(StaticData::GetDrawingId(1005), 0);
    EXPECT_EQ(StaticData::GetTechnologyId(1105), 0);
    Publish(R"("SceneObjectTypes":[],"TechnologyIdToDrawingIdMap":{"1005":7})", {.TechnologyToDrawingMap = true});
    EXPECT_EQ(StaticData::GetDrawingId(1005), 7);
    // The one map from technology to drawing also serves the opposite direction, which is why two
    // technologies may not share a drawing.
    EXPECT_EQ(StaticData::GetTechnologyId(7), 1005);
    EXPECT_EQ(StaticData::GetDrawingId(1006), 0);
}

// Lookups from troops to technologies are built from the bonuses in the technology levels. Several
// technologies help the same troops here, to show which one each lookup prefers.
TEST_F(StaticDataTest, KnowsWhichTechnologiesHelpTroops) {
    const auto data = Publish(R"("SceneObjectTypes":[
            {"Id":1,
             "TroopsInfo":{
                 "GroupId":0,"KindId":0,
                 "LevelInfos":[{"BattleParameters":{"Attack":4},"AttackPoints":3,"DefencePoints":9}]}},
            {"Id":2,
             "TroopsInfo":{
                 "GroupId":21,"KindId":1,
                 "LevelInfos":[
                     {"BattleParameters":{
                          "Attack":4,"Defence":[{"TroopsGroupId":0,"Defence":-3},{"TroopsGroupId":2,"Defence":7}]},
                      "DefencePoints":5}]}},
            {"Id":10,"TechnologyInfo":{"LevelInfos":[{"TroopsBonus":{"2":5,"1":5}}]}},
            {"Id":11,
             "TechnologyInfo":{"LevelInfos":[
                 {"TroopsBonus":{"2":5},"TroopsAttackBonus":{"1":5},"DefenceBuildingsBonusByTroopsTypeId":{"1":2}},
                 {"DefenceBuildingsBonusByTroopsTypeId":{"2":1},"ResurrectionPriceDiscountByTroopsTypeId":{"1":3}}]}},
            {"Id":12,
             "TechnologyInfo":{"LevelInfos":[
                 {"FreeResurrectionPercentByTroopsTypeId":{"1":2}},{"TroopsAttackBonus":{"3":5}}]}},
            {"Id":13,
             "TechnologyInfo":{"LevelInfos":[
                 {"SpecialAbilityOffenceProbabilityBonusBySpecialAbilityTypeId":{"7":1}},
                 {"SpecialAbilityOffenceProbabilityBonusBySpecialAbilityTypeId":{"7":2}}]}}])",
                              {.FutureCity = true});
    // Technologies 10 and 11 both have a TroopsBonus for type 2.
    EXPECT_EQ(data->GetTrapPowerTech(2)->Id, 11);  // The last technology counts.
    // Technology 10 raises type 1 through TroopsBonus, and 11 does so later through
    // TroopsAttackBonus.
    EXPECT_EQ(data->TroopsUpgradeTechnologiesIds()[1], 10);  // The first technology counts.
    EXPECT_FALSE(data->TroopsUpgradeTechnologiesIds().ContainsKey(3));
    EXPECT_FALSE(data->GetTrapMaxCountTech(2));
    EXPECT_EQ(Sorted(data->FutureUnitsAbilities()[1]), Ids{2});  // not the ability of type 12
    EXPECT_EQ(Sorted(data->FutureAbilitiesToTechnologies()[2]), Ids{11});
    // Technology 11 gives the discount for type 1 only on its second level, so levels after the
    // first are searched too.
    EXPECT_EQ(Sorted(data->FutureResurrectionDiscountTechnologiesByTroopId()[1]), Ids{11});
    // Indexed by ability and then by technology. The values stand in level order, 1 for the first
    // level and 2 for the second.
    const auto chances = StaticData::GetAllSpecialAbilityOffenceProbabilityBonuses()[7][13];
    EXPECT_EQ(std::vector<double>(chances.begin(), chances.end()), (std::vector<double>{1, 2}));

    // Type 1 counts its 3 attack points for each of 10 units, not its 9 defence points. Type 2 has
    // only defence points, 5 each, which gives 50. The unknown type 9 gives 0.
    EXPECT_EQ(data->GetTroopsPowerPoints(1, 10), 30);
    EXPECT_EQ(data->GetTroopsPowerPoints(2, 10), 50);
    EXPECT_EQ(data->GetTroopsPowerPoints(9, 10), 0);
    EXPECT_EQ(data->GetMissilePower(1), 4);
    // Type 2 has attack 4 and defences of -3 and 7, and the result is the greatest of these. Type
    // 1 has no defences and gives its attack of 4.
    EXPECT_EQ(data->GetMissilePower(2), 7);
    // Without the FutureCity feature this lookup is null, not an empty map, so callers have to
    // test it first.
    EXPECT_TRUE(Publish(R"("SceneObjectTypes":[])")->FutureUnitsAbilities().IsNull());
}

// Connects troops with the buildings that train and upgrade them, with their tier and with the
// market items that boost them.
TEST_F(StaticDataTest, KnowsWhereTroopsAreTrainedAndUpgraded) {
    const char* json = R"("TroopsMap":{},
        "SceneObjectTypes":[
            {"Id":1,"TroopsInfo":{"GroupId":1}},{"Id":2,"TroopsInfo":{"GroupId":0}},
            {"Id":20,"BuildingInfo":{"LevelInfos":[{"TroopsTypeId":1},{},{"TroopsTypeId":2},{"TroopsTypeId":1}]}},
            {"Id":21,"BuildingInfo":{"LevelInfos":[{"TroopsTypeId":1,"BattleExperienceBonusPercents":{"0":5}}]}},
            {"Id":22,"BuildingInfo":{"LevelInfos":[{},{"BattleExperienceBonusPercents":{"0":5,"4":5}}]}}],
        "TroopsTiersData":{"TroopsTiers":[{"Id":3,"AffectedTroopsTypeIds":[2,1]}]},
        "BlackMarketData":{"Items":[
            {"Id":1,"EffectData":{"TypeId":52}},{"Id":2,"EffectData":{"TypeId":51}},
            {"Id":3,"EffectData":{"TypeId":51}}]})";
    const auto data = Publish(json, {.TroopsLevels = true});
    // There is one entry per building level. The second level names no troops and holds 0, so a
    // position still tells the level.
    EXPECT_EQ(Of(data->BuildingTypeIdToTroopsTypeIds()[20]), (Ids{1, 0, 2, 1}));
    // Building 22 names no troops on any level, so it gets no entry instead of a list of zeros.
    EXPECT_FALSE(data->BuildingTypeIdToTroopsTypeIds().ContainsKey(22));
    // Building 20 names type 1 on two levels but is listed once.
    EXPECT_EQ(Of(data->TroopsTypeIdToBuildingTypeIds()[1]), (Ids{20, 21}));
    // Buildings 21 and 22 both give a bonus to group 0, and the first one is kept. For group 4 the
    // second level of building 22 is enough.
    EXPECT_EQ(data->UpgradeBuildingIdByGroup()[0], 21);
    EXPECT_EQ(data->UpgradeBuildingIdByGroup()[4], 22);
    // The ids keep the order of the tier, 2 before 1.
    EXPECT_EQ(Of(data->GetTierTroopsIdsByGroup(0)), (Ids{2, 1}));  // Group 1 counts as group 0.
    EXPECT_TRUE(data->GetTierTroopsIdsByGroup(1).IsNull());
    EXPECT_EQ(data->GetTroopsTierId(1), 3);
    EXPECT_TRUE(data->GetTroopsTier(3));
    // Items 2 and 3 have the same effect type, and the first of them is returned.
    EXPECT_EQ(data->GetXpBoostItemByTroopsGroupId(TroopsGroupId::Infantry2)->Id, 2);
    EXPECT_FALSE(data->GetXpBoostItemByTroopsGroupId(TroopsGroupId::Robots));
    // The same JSON without the TroopsLevels feature: the tiers are ignored, so the tier is null
    // and its id 0.
    const auto without = Publish(json);
    EXPECT_FALSE(without->GetTroopsTier(3));
    EXPECT_EQ(without->GetTroopsTierId(1), 0);
}

// A requirement can stand on the type as a whole or on a single level. Type 4 names type 1 for the
// whole type but has an empty list on its only level, and it is not found.
TEST_F(StaticDataTest, FindsWhatATypeIsRequiredFor) {
    Publish(R"("SceneObjectTypes":[
            {"Id":1},{"Id":2,"BuildingInfo":{},"SaleableInfo":{"RequiredObjects":[{"TypeId":1}]}},
            {"Id":3,"TroopsInfo":{},
             "SaleableInfo":{
                 "RequiredObjects":[{"TypeId":9}],
                 "LevelInfos":[
                     {},{},{"RequiredObjects":[{"TypeId":1}]},{"RequiredObjects":[{"TypeId":9}]},
                     {"RequiredObjects":[{"TypeId":1}]}]}},
            {"Id":4,"SaleableInfo":{"RequiredObjects":[{"TypeId":1}],"LevelInfos":[{"RequiredObjects":[]}]}}])");
    const auto type = StaticData::GetObjectType(1);
    // Collects each result as a pair of the dependent type and the level at which type 1 is
    // needed.
    const auto found = [&](bool ignoreDuplicates) {
        std::vector<std::pair<int32_t, int32_t>> pairs;
        for (const auto& object : StaticData::GetRequirements(*type, ignoreDuplicates))
            pairs.emplace_back(object->TypeId, object->Level);
        return pairs;
    };
    using Pairs = std::vector<std::pair<int32_t, int32_t>>;
    // Type 3 needs type 1 at levels 3 and 5. Ignoring duplicates keeps only the first of these,
    // and type 2, which has no levels, is reported with level 1.
    EXPECT_EQ(found(true), (Pairs{{2, 1}, {3, 3}}));
    EXPECT_EQ(found(false), (Pairs{{2, 1}, {3, 3}, {3, 5}}));
    EXPECT_EQ(Of(StaticData::GetDependedTypes(*type).Select(&SceneObjectType::Id)), (Ids{2, 3}));
    // Only types with TroopsInfo are returned, so building 2 is left out.
    EXPECT_EQ(Of(StaticData::GetDependentTroops(*type, 1).Select(&SceneObjectType::Id)), Ids{3});
}

// The id passed in need not be configured: 121, 130 and 209 are not, and only the building
// returned has to be found.
TEST_F(StaticDataTest, ChainsDefensiveBuildings) {
    Publish(R"("SceneObjectTypes":[{"Id":128},{"Id":145},{"Id":215},{"Id":212}])");
    EXPECT_EQ(StaticData::GetNextDefensiveBuilding(121)->Id, 128);
    EXPECT_EQ(StaticData::GetNextDefensiveBuilding(130)->Id, 145);
    EXPECT_EQ(StaticData::GetNextDefensiveBuilding(209)->Id, 215);
    // Without a next building the result is null, also for 145 and 212, which are configured
    // themselves.
    for (const int32_t last : {145, 124, 212, 217}) EXPECT_FALSE(StaticData::GetNextDefensiveBuilding(last));
}

// One configuration feeds the lookups for skills, technology trees, construction blocks and the
// days of the novice program.
TEST_F(StaticDataTest, GroupsSkillsTreesAndDays) {
    const auto data = Publish(
        R"("SceneObjectTypes":[
               {"Id":1150,"DrawingInfo":{"PricePerPart":{"BlackCrystals":1}}},
               {"Id":1151,"DrawingInfo":{"PricePerPart":{"GoldMoney":1}}},
               {"Id":850,"SaleableInfo":{"LevelInfos":[{"ConstructionBlockPrice":3},{"ConstructionBlockPrice":4}]}}],
           "TechnologyTreeData":[
               {"TypeId":1050,"TechnologyTreeId":2},{"TypeId":1051,"TechnologyTreeId":2},{"TypeId":-1}],
           "SkillData":{"SkillTypes":[
               {"Id":1,"EffectTypeId":4,"LevelInfos":[{"EffectValue":1},{"EffectValue":2}]},
               {"Id":2,"EffectTypeId":4,
                "RequiredSkills":[{"SkillTypeId":1,"RequiredLevel":3},{"SkillTypeId":1,"RequiredLevel":5}],
                "LevelInfos":[{"EffectValue":5}]},
               {"Id":3,"EffectTypeId":4,"RequiredSkills":[{"SkillTypeId":1,"RequiredLevel":1}]}]},
           "DailyRewardData":{"NoviceProgramPrizeByDay":[{},{},{"IsSpecialDay":true},{},{},{"IsSpecialDay":true},{}]})",
        {.Skills = true, .Virality = true, .DailyReward = true});
    // Skills 2 and 3 depend on skill 1. Skill 2 names it twice, with levels 3 and 5, but is listed
    // once with the first level.
    ASSERT_EQ(data->SkillsDependencies()[1].Count(), 2);
    EXPECT_EQ(data->SkillsDependencies()[1][0].Id, 2);
    EXPECT_EQ(data->SkillsDependencies()[1][0].Level, 3);
    // Nothing depends on skill 2, and it still has an empty list, so the lookup works without a
    // test for the key.
    EXPECT_EQ(data->SkillsDependencies()[2].Count(), 0);
    // Takes the last level of each skill with this effect: 2 + 5 = 7. Skill 3 has no levels and
    // adds nothing.
    EXPECT_EQ(data->GetMaxSkillBonus(4), 7);
    // Trees 1 to 4 are present although the data fills only tree 2, so an unused tree is an empty
    // list.
    EXPECT_EQ(Of(data->TechnologiesByTree().Keys()), (Ids{1, 2, 3, 4}));
    EXPECT_EQ(data->TechnologiesByTree()[2].Count(), 2);
    EXPECT_EQ(data->TechnologiesByTree()[1].Count(), 0);
    // Drawing 1150 is priced in BlackCrystals, and taking 100 from its id gives technology 1050.
    // Drawing 1151 costs GoldMoney and is left out.
    EXPECT_EQ(Of(data->ProtoCrystalsTechnologiesIds()), Ids{1050});
    // The prices of the levels of type 850 add up: 3 + 4 = 7.
    EXPECT_EQ(data->MaxConstructionBlocks(), 7);
    // Special days end the weeks. They are days 3 and 6 here, which makes two weeks of three days,
    // and day 7 does not add a third.
    EXPECT_EQ(data->LoyaltyProgramWeeksCount(), 2);
    EXPECT_EQ(data->LoyaltyProgramWeekDaysCount(), 3);
    const auto bare =
        Publish(R"("SceneObjectTypes":[],"DailyRewardData":{"NoviceProgramPrizeByDay":[{}]})", {.DailyReward = true});
    // Without a special day there is no week to measure, so the length is 0.
    EXPECT_EQ(bare->LoyaltyProgramWeekDaysCount(), 0);
    EXPECT_EQ(bare->TechnologiesByTree().Count(), 0);
}

// Market items are sorted into lookups by the data they carry, and one item can be in several of
// them.
TEST_F(StaticDataTest, SortsTheBlackMarket) {
    const auto data = Publish(
        R"("SceneObjectTypes":[],
           "BlackMarketData":{
               "TroopsTypes":[
                   {"TroopsTypeId":1,"SaleProhibited":true},{"TroopsTypeId":2,"SaleProhibited":false},
                   {"TroopsTypeId":3}],
               "Items":[
                   {"Id":2500,"InventoryKeyData":{"RequiredTechnology":1058,"Rareness":1},"InventoryItemData":{}},
                   {"Id":9011,"IsComplex":true,"InventoryKeyData":{"RequiredTechnology":5},"InventoryItemData":{}},
                   {"Id":7,"ConstructionWorkersData":{},"ResearcherData":{}}]})");
    const auto market = data->BlackMarketData;
    // Type 1 is prohibited. Type 3 has no flag at all and counts as available.
    EXPECT_EQ(market->AvailableTroopsTypes().Count(), 2);
    EXPECT_EQ(market->InventoryKeyByTierAndRareness()[1058][1]->Id, 2500);
    // The chest is filed under 1062 although its key data says 5, so the key data does not decide
    // its technology.
    EXPECT_EQ(market->InventoryChestsByTechnology()[1062][0]->Id, 9011);
    // Item 7 carries data for both kinds of workers and appears in both lists.
    EXPECT_EQ(Of(market->AdditionalBuildWorkersIds()), Ids{7});
    EXPECT_EQ(Of(market->AdditionalResearchWorkerIds()), Ids{7});
    EXPECT_EQ(market->BlackMarketItemsByTypeId()[BlackMarketItemTypeId::InventoryChestItems].Count(), 1);
    // A kind without items has an empty list, so it can be read without a check for the key.
    EXPECT_EQ(market->BlackMarketItemsByTypeId()[BlackMarketItemTypeId::ItemsWithoutData].Count(), 0);
    // These ids are fixed: none of them is among the configured items.
    EXPECT_EQ(Of(market->BlackCrystalPacksIds()), (Ids{23001, 23002, 23003, 23004, 23005}));
    EXPECT_EQ(market->TroopsPurchasesDailyLimit, 20);
}

// Items can be found by id or by group, rareness and tier together; slots are found by kind.
TEST_F(StaticDataTest, SortsTheInventory) {
    const auto data = Publish(
        R"("SceneObjectTypes":[
               {"Id":1,"InventoryItemInfo":{"Group":2,"Rareness":3}},
               {"Id":2,"InventoryItemInfo":{"Group":2,"Rareness":3,"RequiredTier":1062}}],
           "InventoryData":{"InventorySlots":[
               {"Id":1,"Kind":0,"InventoryItemGroups":[2]},{"Id":2,"Kind":0},
               {"Id":3,"Kind":1,"InventoryItemGroups":[2]}]})");
    const auto inventory = data->InventoryData;
    // Slot 2 has the right kind but no item groups, and slot 3 has another kind, so only slot 1
    // remains.
    EXPECT_EQ(Of(inventory->ActiveInventorySlotsIds()), Ids{1});
    // This lookup goes by kind alone and therefore includes slot 2.
    EXPECT_EQ(inventory->GetSlots(InventorySlotKind::Active).Count(), 2);
    EXPECT_EQ(inventory->GetInventoryItem(1)->Id, 1);
    const auto shield = InventoryItemGroup{2};
    // Both items share group and rareness. RequiredTier 1062 marks item 2 as Tier2 and tells them
    // apart.
    EXPECT_EQ(inventory->GetInventoryItem(shield, InventoryItemRareness{3}, InventoryItemTier::Tier2)->Id, 2);
    // Item 1 has no RequiredTier and is not taken as Tier1, so nothing is found.
    EXPECT_FALSE(inventory->GetInventoryItem(shield, InventoryItemRareness{3}, InventoryItemTier::Tier1));
    // Inventory data without slots gives an empty list, not null.
    EXPECT_EQ(Publish(R"("SceneObjectTypes":[],"InventoryData":{})")
                  ->InventoryData->GetSlots(InventorySlotKind::Active)
                  .Count(),
              0);
}

TEST_F(StaticDataTest, AddsUpLevelPrizes) {
    const auto levels =
        Publish(
            R"("SceneObjectTypes":[],
               "UserLevelData":{"PrizesForLevel":{"3":{"Experience":1},"4":{"Experience":2},"9":{"Experience":4}}})")
            ->UserLevelData;
    // Levels 3 and 4 give 1 + 2 = 3. Levels 5 and 6 have no prize and are skipped, and level 9 is
    // out of range.
    EXPECT_EQ(levels->GetPrize(3, 6)->Experience, 3);
    // A range that ends before it starts gives an empty prize rather than null, so the result can
    // be used directly.
    EXPECT_TRUE(levels->GetPrize(5, 4)->IsEmpty());
}

}
}
