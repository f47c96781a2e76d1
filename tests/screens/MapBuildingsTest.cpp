/*
 * Checks the rules that the map screens apply to towers, external buildings and attack targets.
 * Model objects come from JSON, either through FromNames or through the configuration and sign-in
 * of the fixture, and the results are compared with expected values. The localizer and the view
 * models are static state, so the fixture clears both after a test. The alarm test must edit the
 * user, enable the contexts and run the refresh queue before it reads their values.
 */
#include "support/PlayerFixture.h"

#include "model/economy/ExternalBuilding.h"
#include "model/economy/ExternalSlotsData.h"
#include "model/heroes/EffectData.h"
#include "model/heroes/EffectItem.h"
#include "model/map/Location.h"
#include "model/map/LocationTowerData.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/settings/SectorSettings.h"
#include "screens/externalbuildings/ExternalBuildingsHelper.h"
#include "screens/externalbuildings/ExternalBuildingsShopContext.h"
#include "screens/externalbuildings/MapExternalBuildings.h"
#include "screens/towers/TowerStage.h"
#include "services/text/LocalizerWrapper.h"
#include "support/FromNames.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/RefreshableContextQueue.h"

namespace vantrel {
namespace {

class MapBuildingsTest : public PlayerFixture {
protected:
    MapBuildingsTest() {
        const auto english = New<LocalizerWrapper>(Culture::Of("en-US"));
        english->Init("en");
        Localizer::Init(english);
    }
    ~MapBuildingsTest() override {
        AppViewModel::Reset();
        Localizer::Init(nullptr);
    }
};

TEST_F(MapBuildingsTest, AllPartsOfAPriceTogetherPayForTheNextLevel) {
    SetFeatures(List<String>{"tower_resources_sendings_count:7"});
    Configure(
        R"("SceneObjectTypes":[],
           "TowerData":{
               "UpgradePrice":[{"Money":1000,"Uranium":1000,"Titanite":1000}],"UpgradeSeconds":[60],
               "MaximumTowerLevel":2,
               "FortificationLevelInfos":{"0":[
                   {"Price":{"Money":100,"Uranium":100,"Titanite":100},"ConstructionSeconds":60}]}})");
    const auto tower = FromNames<Location>(R"({"Id":1,"GameData":{"TowerData":{"Level":1}}})");
    // The feature above splits the price into 7 parts. One part is 1000 / 7, about 142.86 of each
    // resource, so the sums are not round. The number of given parts must still come out whole,
    // and the seventh must complete the price.
    const auto part = TowerStage::Of(*tower, {}).Price * (1.0 / 7);
    for (int32_t given = 0; given <= 7; ++given) {
        const auto stage = TowerStage::Of(*tower, {});
        EXPECT_EQ(stage.GivenParts, given);
        EXPECT_EQ(stage.IsPaid(), given == 7);
        tower->GameData->TowerData->AddResources(*part);
    }
    tower->GameData->TowerData->Level = 2;
    EXPECT_TRUE(TowerStage::Of(*tower, {}).IsLast());

    // The tower has no data about fortifications, which counts as level 0 with nothing given. The
    // highest level is 1 because the list of levels has one entry.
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
    // Neighbouring rows differ in few fields, which shows what takes precedence. A broken building
    // is InStorage without a slot, Broken with one, and Repairing once it is also deploying. A
    // finish time gives Building without a level and Upgrading at level 2. Pending has only a left
    // time, so its end is not known.
    for (
        const auto& [building, status, endsByItself] : std::initializer_list<Case>{
            {R"({"ConstructionInfo":{}})", None, false},
            {R"({"SlotId":1,"ConstructionInfo":{"ConstructionFinishTime":9000000000000}})", Building, true},
            {R"({"IsBroken":1,"ConstructionInfo":{"Level":2}})", InStorage, false},
            {R"({"SlotId":1,"IsBroken":1,"ConstructionInfo":{"Level":2}})", Broken, false},
            {R"({"SlotId":1,"IsBroken":1,"IsDeploying":1,
                "ConstructionInfo":{"Level":2,"ConstructionFinishTime":9000000000000}})",
             Repairing, true},
            {R"({"SlotId":1,"IsDeploying":1,"ConstructionInfo":{"Level":2}})", Deploying, true},
            {R"({"SlotId":1,"ConstructionLeftTime":5,"ConstructionInfo":{"Level":2}})", Pending, false},
            {R"({"SlotId":1,"ConstructionInfo":{"Level":2,"ConstructionFinishTime":9000000000000}})", Upgrading, true},
            {R"({"SlotId":1,"ConstructionInfo":{"Level":2}})", Deployed, false}}) {
        const auto found = ExternalBuildingsHelper::GetStatus(FromNames<ExternalBuilding>(building));
        EXPECT_EQ(std::pair(found.Status, found.HasKnownEnd), std::pair(status, endsByItself)) << building;
    }
}

/// The player has one permanent slot, and two outposts on the map.
TEST_F(MapBuildingsTest, OnlyAnOutpostThatWillLoseItsSlotHasAnAlarm) {
    // SlotUnlockLevels has one entry and the player below has level 1, which gives the permanent
    // slot. The second outpost depends on the effects that each case sets.
    const auto settings = SignInParameter<ExternalSlotsSettings>(
        "external_slots_settings", R"({"Enabled":1,"SlotUnlockLevels":[1],"BuildingsSettings":{"Enabled":1}})");
    SetFeatures({String(settings)});
    Configure(R"("SceneObjectTypes":[],"ExternalSlotsData":{"BuildingTypes":[{"TypeId":3},{"TypeId":7}]})");
    SignIn(R"({"Account":{"Level":1},"EffectData":{},"ExternalSlotsData":{
        "Slots":[{"Id":1,"Pos":{}},{"Id":2,"Pos":{}}],
        "BuildingsData":{"Buildings":[{"Id":1,"SlotId":1,"TypeId":3,"ConstructionInfo":{"Level":2}},
                                      {"Id":2,"SlotId":2,"TypeId":7,"ConstructionInfo":{"Level":1}}]}}})");
    const auto onMap = New<GlobalMapExternalBuildingContext>();
    onMap->Set(AppModel::ReadUser().RawGameData()->ExternalSlotsData->Slots.Get(2));
    const auto list = New<ExternalBuildingsShopContext>();
    struct Case {
        std::vector<int> daysOfSlots;  // until the temporary slots end
        bool hasAlarm;
    };
    // The last slot to end decides. With 2 and 50 days the outpost can stay on after the first
    // slot ends, but with 2 and 1 days nothing is left soon.
    for (const auto& [daysOfSlots, hasAlarm] :
         std::initializer_list<Case>{{{2}, true}, {{50}, false}, {{2, 50}, false}, {{2, 1}, true}}) {
        {
            const auto user = AppModel::EditUser();
            // A new list replaces the effects of the previous case, which would otherwise still
            // provide slots.
            auto& effects = user.RawGameData()->EffectData->EffectItems = List<Ref<EffectItem>>::New();
            for (const int days : daysOfSlots) {
                effects.Add(FromNames<EffectItem>(
                    R"({"OwnerUserId":5,"TargetUserId":5,"TypeId":63,"ActiveState":{"Power":1}})"));
                effects.Last()->ActiveState->Until = user.Normalization().Time() + TimeSpan::FromDays(days);
            }
        }
        onMap->Enable();
        list->Enable();
        AppViewModel::RefreshQueue()->TryRefresh(TimeSpan::FromSeconds(10));
        const auto& row = *(*list->ExternalBuildings)[1];
        EXPECT_EQ(std::pair(onMap->ShowAlarm.Value(), row.IsSlotAlmostOver.Value()), std::pair(hasAlarm, hasAlarm))
            << testing::PrintToString(daysOfSlots);
        onMap->Disable();
        list->Disable();
    }
}

// The distance grows from 10 to 15 and then to 20 levels, but the least level does not fall on the
// way. Level 35 gives 35 - 10 = 25, and the result stays at 25 up to level 40, where 40 - 15 is 25
// too. The same happens at 40, between levels 55 and 60.
TEST_F(MapBuildingsTest, OnlyOwnersOfAboutThePlayersLevelBringAPrize) {
    for (const auto& [level, least] : std::initializer_list<std::pair<int32_t, int32_t>>{
             {1, 0}, {19, 0}, {20, 10}, {35, 25}, {36, 25}, {39, 25}, {40, 25}, {55, 40}, {60, 40}, {61, 41}})
        EXPECT_EQ(ExternalBuildingsHelper::GetMinAttackableUserLevel(level), least) << level;
}

}
}
