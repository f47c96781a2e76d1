/*
 * Plays the life of outposts, the buildings that a player places in slots on the map: they are
 * built, improved, repaired, boosted, emptied, guarded and stored. Prepare changes the player's
 * data before Enter. After that, tests either tap through forms and the map or edit the model and
 * announce the edit through OnChanged. Steps of a test depend on each other, because screws,
 * occupied slots and open forms carry over from one to the next.
 */
#include <gtest/gtest.h>

#include "app/PreparedPlayer.h"
#include "app/ScreenPlayer.h"
#include "base/Clone.h"
#include "model/army/Troops.h"
#include "model/army/UserTroopsData.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/economy/ExternalBuilding.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/ExternalSlotNote.h"
#include "model/economy/ExternalSlotsData.h"
#include "model/economy/StaticExternalSlotsData.h"
#include "model/map/UserNoteManager.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/BuyingWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/settings/SectorSettings.h"
#include "screens/buildings/BuildingShopContext.h"
#include "screens/forms/FeatureStates.h"
#include "screens/purchase/ItemPurchase.h"
#include "screens/scene/MainSceneView.h"
#include "screens/scene/mapview/GlobalMapView.h"
#include "support/FromNames.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {
namespace {

// Starts with 50 screws and two buildings: a screw factory in slot 4 and stables without a SlotId,
// which are therefore in store. One slot is occupied at first, and the count reaches 2 when the
// new building is placed.
TEST(ExternalBuildingsScreensTest, ThePlayerBuildsOutsideOfHisBase) {
    // The limit of 100 screws is the second number in the text "5/100" that the test waits for
    // below.
    ScreenPlayer player({SignInParameter<ExternalSlotsSettings>(
        "external_slots_settings",
        R"({"Enabled":1,"SlotUnlockLevels":[1,2,3],
            "BuildingsSettings":{"Enabled":1,"MaxScrewsByCommandCenterLevel":[100,100,100,100,100]}})")});
    // SOON is not a JSON value, so the text must go through Dated before it is parsed.
    Prepare(player, [](UserGameData& data) {
        data.ExternalSlotsData = FromNames<ExternalSlotsData>(ScreenPlayer::Dated(R"({"NextSlotId":5,
            "Slots":[{"Id":4,"Pos":{"X":121,"Y":81},"KindId":0,"IsAllocating":0}],"AdditionalSlotsCount":0,
            "OccupiedAdditionalSlotsCount":0,
            "BuildingsData":{
                "Screws":50,"NextBuildingId":2,
                "Buildings":[
                    {"Id":0,"SlotId":4,"TypeId":3,"ConstructionInfo":{"Level":1},"IsBroken":0,"IsDeploying":0,
                     "ScrewsFactory":{"ProducedScrews":7,"ConstructionInfo":{"StartTime":1,"FinishTime":SOON}}},
                    {"Id":1,"TypeId":7,"ConstructionInfo":{"Level":1},"IsBroken":0,"IsDeploying":0}]}})"));
    });
    player.Enter();
    // Works on a copy, so the configuration in use is not altered halfway. The copy replaces it in
    // one step below. The factory has two levels and the other types have one, which decides what
    // counts as the highest level later.
    const auto configuration = Clone(StaticData::Current());
    configuration->ExternalSlotsData = FromNames<StaticExternalSlotsData>(R"({"BuildingTypes":[
            {"TypeId":3,"UserLevelRequired":1,"Name":{"Value":"Screw factory"},
             "ExtendedDescription":{"Value":"It makes screws, which all buildings on the map need."},
             "LevelInfos":[
                 {"ConstructionMinutes":60,"ReviveMinutes":10,"Price":{"Screws":10,"Resources":{}},
                  "PrizeBonus":{"ConstructionMinutes":60,"CountLimit":9,"Prize":{"ExternalBuildingScrews":4}}},
                 {"ConstructionMinutes":60,"Price":{"Screws":45,"Resources":{"Money":500}},
                  "PrizeBonus":{"ConstructionMinutes":30,"CountLimit":20,"Prize":{"ExternalBuildingScrews":1}}}]},
            {"TypeId":7,"UserLevelRequired":1,"Name":{"Value":"Stables"},
             "LevelInfos":[
                 {"ConstructionMinutes":60,"ReviveMinutes":10,"Price":{"Screws":10,"Resources":{}},
                  "TroopsBonus":{"SpeedBonus":{"1":5}}}]},
            {"TypeId":5,"UserLevelRequired":1,"Name":{"Value":"Watchtower"},
             "LevelInfos":[
                 {"ConstructionMinutes":30,"Price":{"Screws":15,"Resources":{"Money":100}},
                  "RobotInfo":{"DefensiveBonus":300}}]}]})");
    StaticData::SetCurrent(configuration, {});
    // Runs the buying checks again, because the configuration that they depend on has just been
    // replaced.
    AppModel::EditUser().Buying().Update(BuyingCheck::All);

    AppViewModel::Forms()->Open(FormType::BuildingShopForm,
                                FormNavigation::OpenTab(BuildingShopContext::Tab::OutsideBuildings));
    // Rows count from 0, so row 2 means that all three types of the configuration are listed.
    player.Await("BuildingShopForm/Window/Content/Outside/List/2");
    player.TakePicture("ExternalBuildings");
    player.Tap("BuildingShopForm/Window/Content/Outside/List/0");
    player.Await("ExternalBuildingForm/Pages/Info/Footer/Change/Buttons/Do");
    player.TakePicture("ExternalBuilding");
    // Changes the factory behind the form's back. OnChanged tells the open form about it. Without
    // that, the waits below would depend on some other event to refresh the form. The edit guard
    // is released when the lambda returns, before frames are played.
    const auto setLevel = [](int32_t level) {
        const auto user = AppModel::EditUser();
        user.ExternalBuildings().GetBuildingById(0)->ConstructionInfo->Level = level;
        user.ExternalBuildings().OnChanged.Enqueue();
    };
    setLevel(2);  // This is the highest level. The building can still be stored.
    player.AwaitGone("ExternalBuildingForm/Pages/Info/Footer/Change/Buttons/Do");
    EXPECT_TRUE(player.Shows("ExternalBuildingForm/Pages/Info/Footer/Change/Buttons/Store"));
    EXPECT_FALSE(player.Shows("ExternalBuildingForm/Pages/Info/Footer/Change/Cost"));
    // Returns to level 1, where the next level has a price again. The checks of the builder and of
    // the repair need this.
    setLevel(1);
    const auto setBroken = [](bool isBroken) {
        const auto user = AppModel::EditUser();
        user.ExternalBuildings().GetBuildingById(0)->IsBroken = isBroken;
        user.ExternalBuildings().OnChanged.Enqueue();
    };
    // The price must be back first. The repair check below waits for it to disappear, and would
    // pass at once if it were still missing.
    player.Await("ExternalBuildingForm/Pages/Info/Footer/Change/Cost/Price");
    // Gives the stored stables a finish time, which keeps the builder busy, or takes it away
    // again. MaxValue cannot be reached by the clock, so the work does not end in the middle of
    // the test.
    const auto setWork = [](std::optional<DateTime> end) {
        const auto user = AppModel::EditUser();
        user.ExternalBuildings().GetBuildingById(1)->ConstructionInfo->ConstructionFinishTime = end;
        user.ExternalBuildings().OnChanged.Enqueue();
    };
    setWork(DateTime::MaxValue());  // The only builder for outposts is busy.
    player.Tap("ExternalBuildingForm/Pages/Info/Footer/Change/Buttons/Do");
    player.Tap("AlertPopup/Box/Answers/Second");
    // Declining must send nothing. The frames give a wrongly sent request time to reach the
    // server, whose log is then searched for its name.
    ScreenPlayer::PlayFrames(10);
    EXPECT_EQ(player.server.Get("log").find("UpgradeExternalBuilding"), std::string::npos);
    setWork(std::nullopt);
    setBroken(true);  // A repair costs no resources, only time.
    player.AwaitGone("ExternalBuildingForm/Pages/Info/Footer/Change/Cost/Price");
    EXPECT_TRUE(player.Shows("ExternalBuildingForm/Pages/Info/Footer/Change/Cost/Facts/Time"));
    setBroken(false);
    player.Tap("ExternalBuildingForm/Tabs/Garrison");
    player.Await("ExternalBuildingForm/Pages/Garrison");
    player.TakePicture("ExternalBuildingGarrison");
    player.Tap("ExternalBuildingForm/Tabs/Production");
    player.Await("ExternalBuildingForm/Pages/Production/Footer/Collect");
    // The factory holds 7 screws and its limit is 9. A period brings 4, and 7 + 4 = 11 is over the
    // limit, so the time left is just the rest of the current period, which ends at SOON.
    player.Await("Pages/Production/Content/Made/Left", "2d 23h");  // The next period fills the storage.
    player.TakePicture("ExternalBuildingProduction");

    player.Tap("ExternalBuildingForm/Header/Back");
    player.Tap("BuildingShopForm/Window/Content/Outside/List/2");
    player.Await("ExternalBuildingForm/Pages/Info/Footer/Change/Buttons/Do");
    player.TakePicture("ExternalBuildingNew");
    // Sets the balance directly in the raw data, so OnChanged has to be enqueued here as well.
    const auto setScrews = [](double screws) {
        const auto user = AppModel::EditUser();
        user.RawGameData()->ExternalSlotsData->BuildingsData->Screws = screws;
        user.ExternalBuildings().OnChanged.Enqueue();
    };
    // 5 screws are less than the 15 that the configuration asks for a watchtower, so Do must lead
    // to the popup about missing screws.
    setScrews(5);
    // Waits until the form knows the new balance. The old text "50/100" does not contain "5/100",
    // so it cannot end the wait too early.
    player.Await([] { return ScreenPlayer::Tells("ExternalBuildingForm", "5/100"); });
    player.Tap("ExternalBuildingForm/Pages/Info/Footer/Change/Buttons/Do");
    player.TakePicture("MissingScrews");
    player.Tap("MissingScrewsPopup/Box/Answers/Factory");
    player.Await("ExternalBuildingForm/Pages/Production/Footer/Collect");
    // The production page was opened on top of the watchtower's form. Going back uncovers that
    // form, and Do below then builds the watchtower.
    player.Tap("ExternalBuildingForm/Header/Back");
    player.AwaitGone("ExternalBuildingForm/Pages/Production/Footer/Collect");
    // Restores the 50 screws, from which the balances of 40 and 47 below are counted.
    setScrews(50);
    player.Tap("ExternalBuildingForm/Pages/Info/Footer/Change/Buttons/Do");
    player.Await("ExternalSlots/ExternalSlot/Free");
    ScreenPlayer::PressBack();  // The back key only cancels the choice of a place. The map stays open.
    player.AwaitGone("ExternalSlots/ExternalSlot/Free");
    player.Tap("Ways/Outside");
    player.Tap("BuildingShopForm/Window/Content/Outside/List/2");
    player.Tap("ExternalBuildingForm/Pages/Info/Footer/Change/Buttons/Do");
    // Waits for the form to go as well, because the next tap aims at a point of the screen and
    // would hit a form that still covers the map.
    player.Await(
        [&] { return player.Shows("ExternalSlots/ExternalSlot/Free") && !player.Shows("ExternalBuildingForm"); });
    // Gives the map time to come to rest before a fixed point is tapped.
    ScreenPlayer::PlayFrames(60);
    player.TakePicture("ExternalBuildingPlaces");
    // This tap uses a position instead of a path. It relies on where the map has stopped and where
    // the free slot is drawn, so a change of the camera or of the slots needs a new point.
    player.TapAt(player.Scaled({169, 410}));
    player.Await("AlertPopup/Box/Answers/First");
    player.TakePicture("ExternalBuildingPlace");
    player.Tap("AlertPopup/Box/Answers/First");
    // The factory and the new watchtower occupy slots. The stables in store do not count.
    player.Await([] { return AppModel::ReadUser().ExternalBuildings().GetOccupiedSlotsCount() == 2; });
    // The client's configuration names 15 screws, but the balance follows the server's charge: 50
    // - 10 = 40.
    EXPECT_EQ(AppModel::ReadUser().ExternalBuildings().GetScrews(), 40);  // The server charges 10 screws.
    const auto& camera = MainSceneView::Modules.Map()->Controller->ViewCamera->GetCamera();
    EXPECT_FALSE(player.Shows("Look/Fire"));
    // The sign stands in the world of the map, so the map's camera converts its position into a
    // point of the screen.
    player.TapAt(Vector2::Of(
        camera->WorldToScreen(SceneNode::Find("ExternalBuilding/Upright/Look/Collect")->Transform()->Position())));
    // The 7 screws that the factory had ready are added: 40 + 7 = 47.
    player.Await([] { return AppModel::ReadUser().ExternalBuildings().GetScrews() == 47; });
    player.AwaitGone("Look/Collect");
    player.Tap("Buttons/BuildButton");
    player.Await("Pages/Build/0/Texts/Name", "Watchtower");
    player.TakePicture("ExternalBuilder");

    // The first item opens another slot. The second item extends its time.
    const auto buyAndUse = [&] {
        // Buying asks for a confirmation, and using the item then opens
        // AdditionalSlotsApplyingPopup. The callers answer that popup themselves, because it looks
        // different the first and the second time.
        ItemPurchase::BuyAndUse(
            StaticData::Current()->BlackMarketData->GetType(BlackMarketItemId::EffectAdditionalExternalSlots1C30D));
        player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
    };
    BuildingShopContext::OpenOutposts();
    player.Await("BuildingShopForm/Window/Content/Outside/List/2");
    buyAndUse();
    player.Await("AdditionalSlotsApplyingPopup/Box/First");
    player.Tap("AdditionalSlotsApplyingPopup/Box/Answers/Ok");
    player.AwaitGone("AdditionalSlotsApplyingPopup");
    // The list was opened before the item was used, so accepting the popup must not put a second
    // list on top of it.
    EXPECT_EQ(AppViewModel::Forms()->FormsCount(), 1) << "The list of outposts was already open";
    player.Tap("BuildingShopForm/Header/Close");
    buyAndUse();
    // An additional slot is already in use, so the popup now offers a choice with at least two
    // entries.
    player.Await("AdditionalSlotsApplyingPopup/Box/Items/1");
    player.TakePicture("AdditionalSlots");
    player.Tap("AdditionalSlotsApplyingPopup/Box/Items/0/Buttons/Use");
    player.AwaitGone("AdditionalSlotsApplyingPopup");

    // The menu shows what the player can do at the outpost of another player.
    const auto slot = FromNames<ExternalSlotNote>(
        R"({"SlotId":3,"MapPos":{"X":119,"Y":84},"BuildingInfo":{"BuildingTypeId":3,"Level":1}})");
    // The same id is used for the owner's note in the next statement, which connects the outpost
    // with its owner. The type 3 in the slot gets its name from the configuration that this test
    // has set.
    slot->UserId = 1002;
    AppModel::UserNotes().Update(1002, [&](UserNote& owner) { owner.ExternalSlots = List{slot}; });
    AppViewModel::Popups()->Open(PopupType::GlobalMapExternalBuildingMenuPopup, slot);
    player.Await("GlobalMapExternalBuildingMenuPopup/Box/Head/Name", "Screw factory");
    player.TakePicture("ExternalBuildingMenu");
    // The target is the outpost, not its owner's base.
    player.Tap("GlobalMapExternalBuildingMenuPopup/Box/Buttons/Reinforcement");
    player.Await("TroopsSendingForm/Window/Content/Target/Header/Name", "Screw factory (Major Okafor)");
}

// Collects from two outposts: items that fit completely, and screws that exceed the limit of 50.
TEST(ExternalBuildingsScreensTest, ThePlayerCollectsWhatOutpostsHaveProduced) {
    ScreenPlayer player({SignInParameter<ExternalSlotsSettings>(
        "external_slots_settings",
        R"({"Enabled":1,"SlotUnlockLevels":[1,2,3],
            "BuildingsSettings":{"Enabled":1,"MaxScrewsByCommandCenterLevel":[50,50,50,50,50,50,50,50,50,50]}})")});
    Prepare(player, [](UserGameData& data) {
        const auto workshop = FromNames<ExternalBuilding>(
            R"({"Id":2,"SlotId":2,"TypeId":4,"ConstructionInfo":{"Level":1},"IsBroken":0,"IsDeploying":0,
                "UserPrizeFactory":{"ConstructionInfo":{},"ProducedPrizes":[{"BlackMarketItems":{"303":1}}]}})");
        // Repeats the first prize until there are 12, the number at which the form reports a full
        // storage. Each prize is one item 303, so collecting must add 12 of them.
        auto& prizes = workshop->UserPrizeFactory->ProducedPrizes;
        while (prizes.Count() < 12) prizes.Add(prizes[0]);
        // Replaces only the second building, so the screw factory that the test needs later stays.
        // The prepared data must therefore already contain at least two buildings.
        data.ExternalSlotsData->BuildingsData->Buildings[1] = workshop;
    });
    player.Enter();
    const auto openProduction = [&](ExternalBuildingTypeId outpost) {
        AppViewModel::Forms()->Open(New<ExternalBuildingFormState>(outpost));
        player.Tap("ExternalBuildingForm/Tabs/Production");
    };
    const std::string production = "ExternalBuildingForm/Pages/Production";
    const auto countSpeedUps = [] { return AppModel::ReadUser().BlackMarket().GetItemsCount(303); };
    // The player may own such items already, so the test compares with the count before
    // collecting.
    const int32_t before = countSpeedUps();
    openProduction(ExternalBuildingTypeId::BoostProducer);
    player.Await(production + "/Content/Made/Left", "Storage full. Time to collect!");
    player.TakePicture("ExternalBuildingItems");
    player.Tap(production + "/Footer/Collect");
    player.Await(production + "/Content/Made/Label", "10-minute speed-up 0/12");
    // The storage is empty now, so there is nothing left to collect.
    player.AwaitGone(production + "/Footer/Collect");
    EXPECT_EQ(countSpeedUps(), before + 12);

    // The player has 45 screws, and the factory holds 15 more. Only 5 of them fit.
    openProduction(ExternalBuildingTypeId::ScrewsMine);
    // 45 + 15 = 60 screws are more than the limit of 50, so the game asks before it collects.
    player.Tap(production + "/Footer/Collect");
    player.Tap("AlertPopup/Box/Answers/First");  // Collects the screws although not all of them fit.
    const std::string notice = "TopNotificationPopup/Banner/Line";
    // Shows is asked first, so that Read is not used on a line that is not there yet. Waiting for
    // the exact amount also skips a notice about the items collected before. Read ends the text
    // with a line break.
    player.Await([&] { return player.Shows(notice + "/Rewards") && player.Read(notice + "/Rewards") == "5\n"; });
    EXPECT_TRUE(player.Shows(notice + "/Text", "Outpost resources collected"));
    // 45 + 5 = 50, which is the limit.
    EXPECT_EQ(AppModel::ReadUser().ExternalBuildings().GetScrews(), 50);
    // The 10 screws that did not fit do not stay in the factory, so the button disappears.
    EXPECT_FALSE(player.Shows(production + "/Footer/Collect"));
}

// Takes one outpost from the prepared state through repair, boost and storage. The repair starts
// at its sign on the map, and the form is used for the rest.
TEST(ExternalBuildingsScreensTest, WhatOthersHaveDestroyedIsRepairedFromTheMapAndPutAway) {
    ScreenPlayer player;
    player.Enter();
    player.Tap("Buttons/Map");
    const std::string repair = "ExternalBuilding/Upright/Look/Own/Repair";
    player.Await(repair);
    // The position of the sign is worked out once, right before the tap, so the map should have
    // stopped moving by then.
    ScreenPlayer::PlayFrames(60);
    const auto& camera = MainSceneView::Modules.Map()->Controller->ViewCamera->GetCamera();
    player.TapAt(Vector2::Of(camera->WorldToScreen(SceneNode::Find(repair)->Transform()->Position())));
    player.AwaitGone(repair);
    const auto open = [&] {
        AppViewModel::Forms()->Open(FormType::BuildingShopForm,
                                    FormNavigation::OpenTab(BuildingShopContext::Tab::OutsideBuildings));
        player.Tap("BuildingShopForm/Window/Content/Outside/List/1");
    };
    open();
    // The work that is boosted here is the repair started on the map.
    player.Tap("ExternalBuildingForm/Pages/Info/Content/Work/Boost");
    player.Await("ExternalBuildingBoostForm/Window/Footer/Screws");
    player.TakePicture("ExternalBuildingBoost");
    const auto before = AppModel::ReadUser().ExternalBuildings().GetScrews();
    player.Tap("ExternalBuildingBoostForm/Window/Footer/Screws");
    player.Tap("ExternalBuildingForm/Pages/Info/Footer/Change/Buttons/Store");
    // Store has been tapped but not yet confirmed, so the 10 missing screws are the price of the
    // boost alone.
    EXPECT_EQ(AppModel::ReadUser().ExternalBuildings().GetScrews(), before - 10);
    player.Tap("AlertPopup/Box/Answers/First");
    // A stored building gives its slot back, which leaves one occupied.
    player.Await([] { return AppModel::ReadUser().ExternalBuildings().GetOccupiedSlotsCount() == 1; });
}

// Sends the troops at home to an outpost and calls them back. The clock is moved forward for both
// marches.
TEST(ExternalBuildingsScreensTest, TroopsGuardABuildingUntilTheyAreCalledBack) {
    ScreenPlayer player;
    player.Enter();
    // Reads the number of troops of type 1 at home anew with each call, so the same lambda serves
    // before, during and after the march.
    const auto atHome = [] { return AppModel::ReadUser().RawGameData()->TroopsData->Troops->Get(1); };
    const int64_t before = atHome();
    AppViewModel::Forms()->Open(FormType::BuildingShopForm,
                                FormNavigation::OpenTab(BuildingShopContext::Tab::OutsideBuildings));
    player.Tap("BuildingShopForm/Window/Content/Outside/List/0");
    player.Tap("ExternalBuildingForm/Tabs/Garrison");
    player.Tap("ExternalBuildingForm/Pages/Garrison/Footer/Send");
    player.Tap("TroopsSendingForm/Window/Content/Selection/All");
    player.Tap("TroopsSendingForm/Window/Footer/Order/Send");
    player.Await("CommandCenter/Pages/Marches/Content/List/0");
    // All troops were selected, so none of type 1 may be left at home.
    EXPECT_EQ(atHome(), 0);
    // Lets the march arrive. If marches took longer than two minutes, the garrison would still be
    // empty below.
    player.clock->Advance(TimeSpan::FromMinutes(2));
    // Sending the troops has led to the list of marches, so the outpost is opened again from the
    // shop.
    AppViewModel::Forms()->Open(FormType::BuildingShopForm,
                                FormNavigation::OpenTab(BuildingShopContext::Tab::OutsideBuildings));
    player.Tap("BuildingShopForm/Window/Content/Outside/List/0");
    player.Tap("ExternalBuildingForm/Tabs/Garrison");
    player.Await("ExternalBuildingForm/Pages/Garrison/Content/List/0");
    player.TakePicture("ExternalBuildingGuarded");
    // Calling troops back uses the same form as sending them, with its own selection and its own
    // Send.
    player.Tap("ExternalBuildingForm/Pages/Garrison/Footer/Return");
    player.Tap("TroopsSendingForm/Window/Content/Selection/All");
    player.Tap("TroopsSendingForm/Window/Footer/Order/Send");
    player.clock->Advance(TimeSpan::FromMinutes(2));
    player.Await([&] { return atHome() >= before; });  // More troops were trained in the meantime.
}

}
}
