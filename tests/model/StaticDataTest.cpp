#include "model/config/StaticData.h"

#include "base/Exception.h"
#include "json/JsonMain.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticInventoryData.h"
#include "model/config/StaticUserLevelData.h"
#include "model/config/TroopsGroupId.h"
#include "model/config/TreeElement.h"
#include "model/heroes/InventorySlotInfo.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemTypeId.h"
#include "model/player/Resources.h"
#include "model/player/UserPrize.h"
#include "model/quests/InventoryItemTier.h"

namespace vantrel {
namespace {

using Ids = std::vector<int32_t>;

Ids Sorted(const HashSet<int32_t>& set) {
    Ids ids(set.begin(), set.end());
    std::sort(ids.begin(), ids.end());
    return ids;
}
Ids Of(const List<int32_t>& list) { return {list.begin(), list.end()}; }

class StaticDataTest : public testing::Test {
protected:
    ~StaticDataTest() override { StaticData::SetCurrent(nullptr, {}); }

    /// Publishes what a server would send: the parts every configuration has, and `more`.
    static Ref<const StaticData> Publish(const std::string& more, const StaticDataFeatures& features = {}) {
        StaticData::SetCurrent(
            JsonMain::FromJsonStr<StaticData>(R"({"yd":{},"ku":{"c":5},)" + more + "}"), features);
        return StaticData::Current();
    }
};

TEST_F(StaticDataTest, LooksNothingUpBeforeTheFirstSignIn) {
    const auto type = New<SceneObjectType>();
    EXPECT_FALSE(StaticData::Current());
    EXPECT_FALSE(StaticData::GetWeeklyRatingGoldMoneyPrize(0));
    EXPECT_TRUE(StaticData::GetDependedTypes(*type).IsNull());
    EXPECT_TRUE(StaticData::GetDependentBuildings(*type, 1).IsNull());
}

TEST_F(StaticDataTest, ReadsTypesAndKeepsDefaults) {
    const auto data = Publish(R"("sot":[
        {"i":110,"n":{"Value":"Center"},"si":{"lc":[{"p":{"t":200,"m":1.5},"c":60},{"c":90}]},"bi":{"lc":[{"f":2}]}},
        {"i":111,"si":{"l":0}}],
        "wr":[{"e":10},{"e":20}],"sqd":{"tqi":10,"tqa":20},"fb":{"2":[{"TypeId":7,"SlotId":3}]})");
    const auto center = StaticData::GetObjectType(110);
    EXPECT_EQ(center->SaleableInfo->GetLevelInfo(1)->Price->Titanite, 200);
    EXPECT_EQ(center->SaleableInfo->GetLevelInfo(2)->ConstructionSeconds, 90);
    EXPECT_FALSE(center->SaleableInfo->GetLevelInfo(0));
    EXPECT_FALSE(center->SaleableInfo->GetLevelInfo(3));
    EXPECT_EQ(center->SaleableInfo->Limit, SaleableTypeInfo::NoLimit);
    EXPECT_EQ(StaticData::GetObjectType(111)->SaleableInfo->Limit, 0);
    EXPECT_FALSE(StaticData::GetObjectType(112));
    EXPECT_EQ(data->LoaltyProgramGoldMoneyBonus, 50);

    EXPECT_EQ(StaticData::GetWeeklyRatingGoldMoneyPrize(1)->Experience, 20);
    EXPECT_FALSE(StaticData::GetWeeklyRatingGoldMoneyPrize(-1));
    EXPECT_FALSE(StaticData::GetWeeklyRatingGoldMoneyPrize(2));
    EXPECT_TRUE(data->IsTutorialQuest(10) && data->IsTutorialQuest(20));
    EXPECT_FALSE(data->IsTutorialQuest(21));
    EXPECT_FALSE(Publish(R"("sot":[],"sqd":{"tqi":10})")->IsTutorialQuest(15));
}

TEST_F(StaticDataTest, ReplacesAConfigurationUnderItsReaders) {
    const auto first = Publish(R"("sot":[{"i":1}])");
    const auto type = StaticData::GetObjectType(1);
    Publish(R"("sot":[{"i":2}])");
    EXPECT_FALSE(StaticData::GetObjectType(1));
    EXPECT_EQ(type->Id, 1);
    EXPECT_EQ(first->SceneObjectTypes.Count(), 1);
}

TEST_F(StaticDataTest, RefusesContradictions) {
    const struct {
        const char* what;
        const char* json;
        StaticDataFeatures features;
    } cases[] = {
        {"no types", R"({"yd":{},"ku":{}})", {}},
        {"no alliance rules", R"({"sot":[],"ku":{}})", {}},
        {"no VIP levels", R"({"sot":[],"yd":{},"ku":{}})", {.Vip = true}},
        {"a repeated type", R"({"sot":[{"i":1},{"i":1}],"yd":{},"ku":{}})", {}},
        {"a repeated skill", R"({"sot":[],"yd":{},"ku":{},"sa":{"s":[{"i":1},{"i":1}]}})", {.Skills = true}},
        {"one drawing for two", R"({"sot":[],"yd":{},"ku":{},"tdm":{"1":5,"2":5}})", {.TechnologyToDrawingMap = true}},
        {"troops in two tiers",
         R"({"sot":[{"i":1,"ti":{"g":0}}],"yd":{},"ku":{},"ti":{"t":[{"i":1,"t":[1]},{"i":2,"t":[1]}]}})",
         {.TroopsLevels = true}},
        {"a repeated item", R"({"sot":[],"yd":{},"ku":{},"bk":{"i":[{"i":1},{"i":1}]}})", {}},
        {"an unknown chest", R"({"sot":[],"yd":{},"ku":{},"bk":{"i":[{"i":9003,"j":true,"e":{},"y":{}}]}})", {}},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.what);
        const auto data = JsonMain::FromJsonStr<StaticData>(String(each.json));
        EXPECT_THROW(StaticData::SetCurrent(data, each.features), Exception);
        EXPECT_EQ(StaticData::Current().Get(), data.Get());
    }
}

TEST_F(StaticDataTest, LimitsCaravans) {
    // Only what can be bought counts, and buildings only when their number is limited.
    const char* types = R"("cc":1000,"sot":[
        {"i":1,"si":{"l":2},"bi":{"lc":[{"g":99,"f":9},{"g":10,"f":1}]}},
        {"i":2,"si":{},"bi":{"lc":[{"g":50,"f":50}]}},
        {"i":3,"si":{},"ci":{"lc":[{"f":3}]}},
        {"i":4,"ci":{"lc":[{"g":50,"f":50}]}}],"vd":{"l":[{"o":99},{"o":15}]})";
    EXPECT_DOUBLE_EQ(Publish(types, {.Vip = true})->MaxCaravanCapacity(), 1400);
    EXPECT_DOUBLE_EQ(Publish(types)->MaxCaravanCapacity(), 1250);
    EXPECT_EQ(Publish(types)->MaxCaravanQuantity(), 5);
}

TEST_F(StaticDataTest, PairsDrawingsWithTechnologies) {
    Publish(R"("sot":[{"i":1105}])");
    EXPECT_EQ(StaticData::GetDrawingId(1005), 1105);
    EXPECT_EQ(StaticData::GetTechnologyId(1105), 1005);
    EXPECT_EQ(StaticData::GetDrawingForTechnology(1005)->Id, 1105);
    Publish(R"("sot":[])", {.TechnologyToDrawingMap = true});
    EXPECT_EQ(StaticData::GetDrawingId(1005), 0);
    EXPECT_EQ(StaticData::GetTechnologyId(1105), 0);
    Publish(R"("sot":[],"tdm":{"1005":7})", {.TechnologyToDrawingMap = true});
    EXPECT_EQ(StaticData::GetDrawingId(1005), 7);
    EXPECT_EQ(StaticData::GetTechnologyId(7), 1005);
    EXPECT_EQ(StaticData::GetDrawingId(1006), 0);
}

TEST_F(StaticDataTest, KnowsWhichTechnologiesHelpTroops) {
    const auto data = Publish(R"("sot":[
        {"i":1,"ti":{"g":0,"k":0,"lc":[{"b":{"a":4},"n":3,"z":9}]}},
        {"i":2,"ti":{"g":21,"k":1,"lc":[{"b":{"a":4,"d":[{"g":0,"d":-3},{"g":2,"d":7}]},"z":5}]}},
        {"i":10,"ci":{"lc":[{"b":{"2":5,"1":5}}]}},
        {"i":11,"ci":{"lc":[{"b":{"2":5},"ab":{"1":5},"st":{"1":2}},{"st":{"2":1},"rd":{"1":3}}]}},
        {"i":12,"ci":{"lc":[{"fh":{"1":2}},{"ab":{"3":5}}]}},
        {"i":13,"ci":{"lc":[{"so":{"7":1}},{"so":{"7":2}}]}}])", {.FutureCity = true});
    EXPECT_EQ(data->GetTrapPowerTech(2)->Id, 11);  // the last one
    EXPECT_EQ(data->TroopsUpgradeTechnologiesIds()[1], 10);  // the first one
    EXPECT_FALSE(data->TroopsUpgradeTechnologiesIds().ContainsKey(3));
    EXPECT_FALSE(data->GetTrapMaxCountTech(2));
    EXPECT_EQ(Sorted(data->FutureUnitsAbilities()[1]), Ids{2});  // not the ability of type 12
    EXPECT_EQ(Sorted(data->FutureAbilitiesToTechnologies()[2]), Ids{11});
    EXPECT_EQ(Sorted(data->FutureResurrectionDiscountTechnologiesByTroopId()[1]), Ids{11});
    const auto chances = StaticData::GetAllSpecialAbilityOffenceProbabilityBonuses()[7][13];
    EXPECT_EQ(std::vector<double>(chances.begin(), chances.end()), (std::vector<double>{1, 2}));

    EXPECT_EQ(data->GetTroopsPowerPoints(1, 10), 30);
    EXPECT_EQ(data->GetTroopsPowerPoints(2, 10), 50);
    EXPECT_EQ(data->GetTroopsPowerPoints(9, 10), 0);
    EXPECT_EQ(data->GetMissilePower(1), 4);
    EXPECT_EQ(data->GetMissilePower(2), 7);
    EXPECT_TRUE(Publish(R"("sot":[])")->FutureUnitsAbilities().IsNull());
}

TEST_F(StaticDataTest, KnowsWhereTroopsAreTrainedAndUpgraded) {
    const char* json = R"("tmap":{},"sot":[
        {"i":1,"ti":{"g":1}},{"i":2,"ti":{"g":0}},
        {"i":20,"bi":{"lc":[{"w":1},{},{"w":2},{"w":1}]}},
        {"i":21,"bi":{"lc":[{"w":1,"xp":{"0":5}}]}},
        {"i":22,"bi":{"lc":[{},{"xp":{"0":5,"4":5}}]}}],
        "ti":{"t":[{"i":3,"t":[2,1]}]},
        "bk":{"i":[{"i":1,"ed":{"e":52}},{"i":2,"ed":{"e":51}},{"i":3,"ed":{"e":51}}]})";
    const auto data = Publish(json, {.TroopsLevels = true});
    EXPECT_EQ(Of(data->BuildingTypeIdToTroopsTypeIds()[20]), (Ids{1, 0, 2, 1}));
    EXPECT_FALSE(data->BuildingTypeIdToTroopsTypeIds().ContainsKey(22));
    EXPECT_EQ(Of(data->TroopsTypeIdToBuildingTypeIds()[1]), (Ids{20, 21}));
    EXPECT_EQ(data->UpgradeBuildingIdByGroup()[0], 21);
    EXPECT_EQ(data->UpgradeBuildingIdByGroup()[4], 22);
    EXPECT_EQ(Of(data->GetTierTroopsIdsByGroup(0)), (Ids{2, 1}));  // the second line counts as the first
    EXPECT_TRUE(data->GetTierTroopsIdsByGroup(1).IsNull());
    EXPECT_EQ(data->GetTroopsTierId(1), 3);
    EXPECT_TRUE(data->GetTroopsTier(3));
    EXPECT_EQ(data->GetXpBoostItemByTroopsGroupId(TroopsGroupId::Infantry2)->Id, 2);
    EXPECT_FALSE(data->GetXpBoostItemByTroopsGroupId(TroopsGroupId::Robots));
    const auto without = Publish(json);
    EXPECT_FALSE(without->GetTroopsTier(3));
    EXPECT_EQ(without->GetTroopsTierId(1), 0);
}

TEST_F(StaticDataTest, FindsWhatATypeIsRequiredFor) {
    Publish(R"("sot":[{"i":1},
        {"i":2,"bi":{},"si":{"ro":[{"t":1}]}},
        {"i":3,"ti":{},"si":{"ro":[{"t":9}],"lc":[{},{},{"ro":[{"t":1}]},{"ro":[{"t":9}]},{"ro":[{"t":1}]}]}},
        {"i":4,"si":{"ro":[{"t":1}],"lc":[{"ro":[]}]}}])");
    const auto type = StaticData::GetObjectType(1);
    const auto found = [&](bool ignoreDuplicates) {
        std::vector<std::pair<int32_t, int32_t>> pairs;
        for (const auto& object : StaticData::GetDepenedRequireds(*type, ignoreDuplicates))
            pairs.emplace_back(object->TypeId, object->Level);
        return pairs;
    };
    using Pairs = std::vector<std::pair<int32_t, int32_t>>;
    EXPECT_EQ(found(true), (Pairs{{2, 1}, {3, 3}}));
    EXPECT_EQ(found(false), (Pairs{{2, 1}, {3, 3}, {3, 5}}));
    EXPECT_EQ(Of(StaticData::GetDependedTypes(*type).Select(&SceneObjectType::Id)), (Ids{2, 3}));
    EXPECT_EQ(Of(StaticData::GetDependentTroops(*type, 1).Select(&SceneObjectType::Id)), Ids{3});
}

TEST_F(StaticDataTest, ChainsDefensiveBuildings) {
    Publish(R"("sot":[{"i":128},{"i":145},{"i":215},{"i":212}])");
    EXPECT_EQ(StaticData::GetNextDefensiveBuilding(121)->Id, 128);
    EXPECT_EQ(StaticData::GetNextDefensiveBuilding(130)->Id, 145);
    EXPECT_EQ(StaticData::GetNextDefensiveBuilding(209)->Id, 215);
    for (const int32_t last : {145, 124, 212, 217}) EXPECT_FALSE(StaticData::GetNextDefensiveBuilding(last));
}

TEST_F(StaticDataTest, GroupsSkillsTreesAndDays) {
    const auto data = Publish(
        R"("sot":[{"i":1150,"dc":{"c":{"b":1}}},{"i":1151,"dc":{"c":{"g":1}}},{"i":850,"si":{"lc":[{"b":3},{"b":4}]}}],
        "ttd":[{"i":1050,"t":2},{"i":1051,"t":2},{"i":-1}],
        "sa":{"s":[{"i":1,"e":4,"l":[{"v":1},{"v":2}]},
            {"i":2,"e":4,"r":[{"i":1,"l":3},{"i":1,"l":5}],"l":[{"v":5}]},
            {"i":3,"e":4,"r":[{"i":1,"l":1}]}]},
        "dr":{"n":[{},{},{"s":true},{},{},{"s":true},{}]})",
        {.Skills = true, .Virality = true, .DailyReward = true});
    ASSERT_EQ(data->SkillsDependencies()[1].Count(), 2);
    EXPECT_EQ(data->SkillsDependencies()[1][0].Id, 2);
    EXPECT_EQ(data->SkillsDependencies()[1][0].Level, 3);
    EXPECT_EQ(data->SkillsDependencies()[2].Count(), 0);
    EXPECT_EQ(data->GetMaxSkillBonus(4), 7);
    EXPECT_EQ(Of(data->TechnologiesByTree().Keys()), (Ids{1, 2, 3, 4}));
    EXPECT_EQ(data->TechnologiesByTree()[2].Count(), 2);
    EXPECT_EQ(data->TechnologiesByTree()[1].Count(), 0);
    EXPECT_EQ(Of(data->ProtoCrystalsTechnologiesIds()), Ids{1050});
    EXPECT_EQ(data->MaxConstructionBlocks(), 7);
    EXPECT_EQ(data->LoyaltyProgramWeeksCount(), 2);
    EXPECT_EQ(data->LoyaltyProgramWeekDaysCount(), 3);
    const auto bare = Publish(R"("sot":[],"dr":{"n":[{}]})", {.DailyReward = true});
    EXPECT_EQ(bare->LoyaltyProgramWeekDaysCount(), 0);
    EXPECT_EQ(bare->TechnologiesByTree().Count(), 0);
}

TEST_F(StaticDataTest, SortsTheBlackMarket) {
    const auto data = Publish(R"("sot":[],"bk":{"a":[{"t":1,"h":true},{"t":2,"h":false},{"t":3}],"i":[
        {"i":2500,"e":{"t":1058,"r":1},"y":{}},
        {"i":9011,"j":true,"e":{"t":5},"y":{}},
        {"i":7,"w":{},"ar":{}}]})");
    const auto market = data->BlackMarketData;
    EXPECT_EQ(market->AvailableTroopsTypes().Count(), 2);
    EXPECT_EQ(market->InventoryKeyByTierAndRareness()[1058][1]->Id, 2500);
    EXPECT_EQ(market->InventoryChestsByTechnology()[1062][0]->Id, 9011);
    EXPECT_EQ(Of(market->AdditionalBuildWorkersIds()), Ids{7});
    EXPECT_EQ(Of(market->AdditionalReserchWorkersIds()), Ids{7});
    EXPECT_EQ(market->BlackMarketItemsByTypeId()[BlackMarketItemTypeId::InventoryChestItems].Count(), 1);
    EXPECT_EQ(market->BlackMarketItemsByTypeId()[BlackMarketItemTypeId::ItemsWithoutData].Count(), 0);
    EXPECT_EQ(Of(market->BlackCrystalPacksIds()), (Ids{23001, 23002, 23003, 23004, 23005}));
    EXPECT_EQ(market->TroopsPurchasesDailyLimit, 20);
}

TEST_F(StaticDataTest, SortsTheInventory) {
    const auto data = Publish(R"("sot":[{"i":1,"ri":{"g":2,"r":3}},{"i":2,"ri":{"g":2,"r":3,"rs":1062}}],
        "id":{"is":[{"i":1,"k":0,"g":[2]},{"i":2,"k":0},{"i":3,"k":1,"g":[2]}]})");
    const auto inventory = data->InventoryData;
    EXPECT_EQ(Of(inventory->ActiveInventorySlotsIds()), Ids{1});
    EXPECT_EQ(inventory->GetSlots(InventorySlotKind::Active).Count(), 2);
    EXPECT_EQ(inventory->GetInventoryItem(1)->Id, 1);
    const auto shield = InventoryItemGroup{2};
    EXPECT_EQ(inventory->GetInventoryItem(shield, InventoryItemRareness{3}, InventoryItemTier::Tier2)->Id, 2);
    EXPECT_FALSE(inventory->GetInventoryItem(shield, InventoryItemRareness{3}, InventoryItemTier::Tier1));
    EXPECT_EQ(Publish(R"("sot":[],"id":{})")->InventoryData->GetSlots(InventorySlotKind::Active).Count(), 0);
}

TEST_F(StaticDataTest, AddsUpLevelPrizes) {
    const auto levels = Publish(R"("sot":[],"ld":{"a":{"3":{"e":1},"4":{"e":2},"9":{"e":4}}})")->UserLevelData;
    EXPECT_EQ(levels->GetPrize(3, 6)->Experience, 3);
    EXPECT_TRUE(levels->GetPrize(5, 4)->IsEmpty());
}

}
}
