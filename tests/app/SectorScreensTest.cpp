/*
 * Plays the base screen of the game from the outside. A test creates a ScreenPlayer, may change
 * the stored user data through Prepare, and then calls Enter; Prepare has to come first, because
 * the screen is built from that data. After that the test taps nodes by their path and waits until
 * other nodes appear or vanish. A building has the path "Slot<slot>/b_<type>", so the slot and
 * type constants in the tests must agree with the paths written out beside them. Time, resources
 * and refusals come from the test server through the posts "clock", "give" and "faults", while
 * some steps edit the model directly.
 */
#include <gtest/gtest.h>

#include "app/BaseCamera.h"
#include "app/Marches.h"
#include "app/PreparedPlayer.h"
#include "app/ScreenPlayer.h"
#include "engine/device/Screen.h"
#include "engine/graphics/CanvasGroup.h"
#include "model/config/BuildingTypeId.h"
#include "model/economy/ConstructionCommands.h"
#include "model/economy/ExternalSlotsData.h"
#include "model/heroes/InventoryItemCommands.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/Unit.h"
#include "model/army/UnitStates.h"
#include "model/army/UnitWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserAccount.h"
#include "model/player/UserGameData.h"
#include "model/player/UserEditGuard.h"
#include "model/army/LossesType.h"
#include "model/sector/Scene.h"
#include "model/sector/Sector.h"
#include "model/sector/SectorWrapper.h"
#include "model/army/Troops.h"
#include "model/army/TroopsFactory.h"
#include "model/army/TroopsFactoryWrapper.h"
#include "model/army/UserTroopsData.h"
#include "model/quests/UserQuestData.h"
#include "screens/forms/BuildingStates.h"
#include "services/settings/SettingsManager.h"
#include "support/FromNames.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {
namespace {

// This is the id of one building, not its type. The same building appears on the screen as
// "Slot37/b_122", so its type is 122 and it stands in slot 37.
constexpr int64_t Turret = 124;

// Changes nothing if no building has the id. A test would then notice it later, when it waits for
// the broken look or the repair button in slot 37.
void BreakTurret(UserGameData& data) {
    for (const auto& building : data.Sector->SectorScene->SceneObjects)
        if (building->Id == Turret) building->BuildingInfo->Broken = true;
}

/// Adds a building that will be finished in five minutes.
void StartBuilding(UserGameData& data, int32_t typeId, int32_t slotId) {
    // The next line takes the last scene object for the new building, so nothing may be added
    // between the two.
    Build(data, typeId, slotId);
    auto& work = *data.Sector->SectorScene->SceneObjects.Last()->ConstructionInfo;
    // Level 0 means that the building has not been finished once. When the construction ends, it
    // reaches level 1, which BuildingsChangeBehindAWindow waits for.
    work.Level = 0;
    work.ConstructionStartTime = data.NormalizationTime;
    // Both times count from the time of the user data, not from the clock of the computer. A test
    // that moves the server's clock by ten minutes is therefore well past the end.
    work.ConstructionFinishTime = data.NormalizationTime.AddMinutes(5);
}

/// Other lost troops cost gold. The player sees their tab first only if no healed troops wait.
TEST(SectorScreensTest, TheHospitalFirstShowsTheTroopsThatAreHealed) {
    // An entry is either the bare name of a setting or a name with a value after a colon, such as
    // the 3 for the size of the queue.
    ScreenPlayer player({"hospital_enabled", "hospital_healing_enabled", "hospital_MaxHealingQueueSize:3"});
    // Both kinds of losses are needed. The free ones are healed and collected, and the paid ones
    // remain, so that the last step still has something to show on the other tab.
    Prepare(player, [](UserGameData& data) {
        LoseTroops(data, {LossesType::Free, LossesType::Paid});
        // Without training orders, the jump of the clock can finish nothing but the healing.
        data.TroopsData->TroopsFactory->Orders.Clear();
    });
    player.Enter();
    // The form is opened three times, because the test is about the tab that it shows right after
    // it has opened.
    const auto open = [] { AppViewModel::Forms()->Open(New<HospitalFormState>()); };
    open();
    player.Tap("Healing/Content/Healing/Losses/Choice/All");
    player.Tap("Healing/Footer/Losses/Buttons/Heal/Start");
    player.Await("Healing/Content/Healing/Groups/0");
    player.server.Post("clock", R"({"Advance": "90m"})");
    player.Await("Healing/Footer/Healed/Buttons/Take");
    AppViewModel::Forms()->Close();
    // The healed troops have not been collected yet, so the reopened form must come up on the
    // healing tab. The tap that follows works only if its button is there without a change of
    // tabs.
    open();
    player.Tap("Healing/Footer/Healed/Buttons/Take");
    player.AwaitGone("Healing/Footer/Healed/Buttons/Take");
    AppViewModel::Forms()->Close();
    open();
    // Nothing healed waits any more. The path now begins with "Hospital" instead of "Healing",
    // which shows that the form opened on the tab of the paid losses.
    player.Await("Hospital/Content/Losses/List/0");
}

// Heals troops three times in one game and collects them in a different way in each pass. In all
// passes the number of troops at home must stay the same until they are collected, and grow
// afterwards.
TEST(SectorScreensTest, HealedTroopsWaitInTheHospital) {
    ScreenPlayer player({"hospital_enabled", "hospital_healing_enabled", "hospital_MaxHealingQueueSize:3"});
    Prepare(player, [](UserGameData& data) {
        // Nothing adds losses between the passes, so the tap on the slider must leave some of
        // these troops for the passes that follow.
        LoseTroops(data, {LossesType::Free});
        data.TroopsData->TroopsFactory->Orders.Clear();
    });
    player.Enter();
    // Asks the model again on each call, so the same lambda serves for the number before and after
    // the collection.
    const auto countAtHome = [] { return AppModel::ReadUser().Troops().Get()->GetAllTroopsCount(); };
    const char* text = "TopNotificationPopup/Banner/Line/Text";
    const char* healed = "Your troops are healed. Tap to bring them home.";
    enum class Way { InHospital, InBase, WithNotification };
    for (const auto way : {Way::InHospital, Way::InBase, Way::WithNotification}) {
        // Taken anew in each pass, because the pass before has already brought troops home.
        const auto before = countAtHome();
        AppViewModel::Forms()->Open(New<HospitalFormState>());
        player.Tap("Healing/Content/Healing/Losses/List/0/Quantity/Slider");
        player.Tap("Healing/Footer/Losses/Buttons/Heal/Start");
        player.Await("Healing/Content/Healing/Groups/0");
        player.server.Post("clock", R"({"Advance": "2h"})");
        player.Await("Healing/Footer/Healed/Buttons/Take");
        // The healing is over, but the troops don't count as troops at home yet.
        EXPECT_EQ(countAtHome(), before);
        switch (way) {
        case Way::InHospital: player.Tap("Healing/Footer/Healed/Buttons/Take"); break;
        case Way::InBase:
            // The form covers the base, so it must close before the building in slot 12 can be
            // tapped.
            AppViewModel::Forms()->Close();
            LookAt(player, 12);
            player.Tap("Slot12/b_152/Clicker");
            player.Await("Slot12/b_152/Details/Gain/Line/Value");  // This sign disappears soon.
            break;
        case Way::WithNotification:
            AppViewModel::Forms()->Close();
            // Makes the first attempt to collect fail. The test doesn't withdraw this fault and
            // relies on the second attempt, after the restart, being accepted.
            player.server.Post("faults", R"([{"Method": "EndHealing", "Code": 1, "Message": "Not now"}])");
            // The test compares the text as well, because the same banner also reports other news,
            // such as the return of the troops further down.
            player.Await(text, healed);
            player.Tap("TopNotificationPopup/Banner/Line");
            player.Tap("ErrorPopup/Box/Buttons/0");
            // The troops still wait, so the player is told again at the next start of the game.
            player.Quit();
            player.Start();
            player.Await(text, healed);
            player.TakePicture("TroopsHealed", /*withNotice=*/true);
            player.Tap("TopNotificationPopup/Banner/Line");
            player.Await(text, "Your troops are back");
            break;
        }
        // The server has to answer before the troops arrive, so the test waits for the higher
        // number instead of comparing it at once.
        player.Await([&] { return countAtHome() > before; });
    }
}

/// The order takes minutes, but the player can collect each soldier as soon as it is trained.
TEST(SectorScreensTest, ABarracksShowsWhenTheNextSoldierIsReady) {
    ScreenPlayer player({"claimed_troops_orders_2_enabled"});
    player.Enter();
    LookClosely(player);
    LookAt(player, 2);
    const char* time = "Slot2/b_112/Details/Near/Progress/Left";
    player.Await(time);
    // The whole order takes minutes, and a time in minutes would contain an "m". A text without it
    // can only be the shorter time until the next soldier.
    const auto text = SceneNode::Find(time)->Get<Text>()->GetText();
    EXPECT_FALSE(text.Contains("m")) << text.View();
}

// Prepares three buildings before the game starts: a transport service under construction, a
// barracks with a finished order and a broken tower. The test then visits them one after another
// in the same base, so the troop counts carry on from step to step.
TEST(SectorScreensTest, BuildingsCallForAttention) {
    constexpr int32_t TransportSlot = 33;
    ScreenPlayer player({"claimed_troops_orders_2_enabled"});
    Prepare(player, [](UserGameData& data) {
        const auto& order = data.TroopsData->TroopsFactory->Orders[0];
        // With no soldiers pending and its construction finished, the first order is complete and
        // waits to be collected. Its 20 soldiers are the "+20" further down.
        order->PendingCount = 0;
        order->ConstructionInfo->Finish();
        BreakTurret(data);
        StartBuilding(data, BuildingTypeId::BuildingIdTransportService, TransportSlot);
    });
    player.Enter();
    LookClosely(player);

    // Buildings with a special slot show their progress too. The slot is free again when the construction is cancelled.
    LookAt(player, TransportSlot);
    player.Await("Slot33/b_126/Details/Near/Timer");
    player.TakePicture("Transport");
    {
        // The block ends the life of the read guard before the test starts to wait for the screen.
        const auto user = AppModel::ReadUser();
        New<CancelBuyCmd>(UserRef(user, user.Sector().GetBuildingOnSlot(TransportSlot)))->Execute();
    }
    player.AwaitGone("Slot33/b_126");
    // The marker stands for an empty slot. It must return once the building is gone.
    player.Await("Slot33/Marker");

    // Twenty trained soldiers are ready in the barracks.
    LookAt(player, 2);
    player.Await("Slot2/b_112/Clicker/Done");
    player.TakePicture("SectorBubbles");
    // This number is the base for the later checks: 189 and the 20 collected soldiers make 209,
    // and the one trained afterwards makes 210.
    const auto troops = SceneNode::Find("Slot1/b_110/Details/Near/Count/Value")->Get<Text>()->GetText();
    EXPECT_EQ(troops, "189");
    player.Tap("Slot2/b_112/Clicker");
    player.Await("Slot2/b_112/Details/Gain/Line/Value", "+20");  // This sign disappears soon.
    player.Await("Slot1/b_110/Details/Near/Count/Value", "209");
    EXPECT_FALSE(player.Shows("Slot2/b_112/Clicker/Done"));
    player.Tap("PeriodicQuestCompletePopup/Box/Answers/Ok");  // The trained troops also complete a quest.
    player.Tap("Slot2/b_112/Clicker");  // No troops are in training now.
    // The shop alone is not enough. The notification must have left the screen too before the test
    // taps on.
    player.Await([&] { return player.Shows("UnitShopForm") && !player.Shows("TopNotificationPopup"); });
    player.Tap("UnitShopForm/Pages/Infantry/Content/Troops/0");
    player.Tap("UnitShopForm/Buying/Training/Buttons/Train");
    // Makes sure that the order stands in the queue before the clock jumps. Otherwise the ten
    // minutes could pass before the training has begun.
    player.Await("UnitShopForm/Pages/Queue/Content/Queues/1");
    player.Tap("UnitShopForm/Header/Close");
    player.server.Post("clock", R"({"Advance": "10m"})");
    player.Tap("ActionPanel/Buttons/More");  // Nothing is in training, so the training has no button of its own.
    player.Tap("ActionPanel/Buttons/TrainingButton");
    player.Await("Pages/Training/0/Take");
    player.TakePicture("ActionPanelTrained");
    player.Tap("Pages/Training/0/Take");
    player.Await("Slot1/b_110/Details/Near/Count/Value", "210");
    // A second tap on the open tab closes the panel. If it stayed open, the tap on the tower below
    // would merely close it and start no repair.
    player.Tap("ActionPanel/Buttons/TrainingButton");

    // A tower is destroyed.
    LookAt(player, 37);
    player.Await("Slot37/b_122/Clicker/Repair");
    player.TakePicture("Broken");
    player.Tap("Slot37/b_122/Clicker/Repair");
    player.Await("Slot37/b_122/Details/Near/Timer");
    // Shows looks at the present state and doesn't wait. These two checks therefore rely on the
    // timer that was awaited just before.
    EXPECT_FALSE(player.Shows("Slot37/b_122/Clicker/Repair"));
    EXPECT_TRUE(player.Shows("Slot37/b_122/Site"));
}

/// A large window hides the base. Buildings that change behind it must look right after the player has closed it.
TEST(SectorScreensTest, BuildingsChangeBehindAWindow) {
    // Type 104 stands behind Mine, as the paths with "b_104" show. The numbers 27 and 10 appear in
    // the paths of the cases too and must change together with them.
    constexpr int32_t Mine = BuildingTypeId::BuildingIdTitaniteShaft, MineSlot = 27, OtherSlot = 10;
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) {
        BreakTurret(data);
        StartBuilding(data, Mine, MineSlot);
    });
    player.Enter();
    // Both buildings must be visible in their first state before a window opens. Otherwise the
    // cases would not test a change.
    player.Await("Slot27/b_104/Upgrading");
    player.Await("Slot37/b_122/Broken");

    // The test relies on Build giving a new building the id 1000 plus its type, here 1104.
    constexpr int64_t MineId = 1000 + Mine;
    // A case names a change, makes it while the base is hidden, and lists the nodes that must be
    // visible or absent once the base is back.
    struct Case {
        const char* change;
        std::function<void()> make;
        std::vector<const char*> shown, hidden;
    };
    // The order matters, because the cases share one game. The mine is finished, then upgraded,
    // then moved from slot 27 to slot 10, and demolished there.
    const Case cases[] = {
        {"construction",
         [&] {
             player.server.Post("clock", R"({"Advance": "10m"})");
             // The construction needs five minutes and the clock moves by ten. The wait ensures
             // that the model knows of level 1 before the window closes.
             player.Await([&] { return AppModel::ReadUser().Sector().GetBuilding(MineId)->Level() == 1; });
         },
         {"Slot27/b_104/Normal"},
         {"Slot27/Marker", "Slot27/b_104/Upgrading", "Slot27/b_104/Site"}},
        {"upgrade",
         [&] {
             const auto user = AppModel::EditUser();
             // The loop runs for the levels 1 and 2, so two levels are finished at once. The base
             // must go straight from the look before its construction ended, or "Normal", to
             // "Grown".
             for (int level = 1; level < 3; ++level) user.Sector().GetBuilding(MineId)->ConstructionInfo->FinishLevel();
         },
         {"Slot27/b_104/Grown"},
         {"Slot27/Marker", "Slot27/b_104/Normal"}},
        {"repair",
         [&] {
             const auto user = AppModel::ReadUser();
             // This only starts the repair, so the case expects a building site and not a whole
             // tower.
             New<RepairBuildingCmd>(UserRef(user, user.Sector().GetBuilding(Turret)))->Execute();
         },
         {"Slot37/b_122/Site"},
         {"Slot37/Marker", "Slot37/b_122/Clicker/Repair"}},
        {"move",
         [&] {
             auto user = AppModel::EditUser();
             // The mine must keep its grown look in the new slot, while the old slot shows its
             // marker again.
             user.Sector().ReplaceSceneObject(user.Sector().GetBuilding(MineId), OtherSlot);
         },
         {"Slot10/b_104/Grown", "Slot27/Marker"},
         {"Slot10/Marker", "Slot27/b_104"}},
        {"demolition",
         [&] {
             auto user = AppModel::EditUser();
             user.Sector().RemoveSceneObject(user.Sector().GetBuilding(MineId));
         },
         {"Slot10/Marker"},
         {"Slot10/b_104"}},
    };
    for (const auto& [change, make, shown, hidden] : cases) {
        SCOPED_TRACE(change);
        AppViewModel::Forms()->Open(FormType::QuestsForm);
        player.Await("QuestsForm");
        // Proves that the base is really hidden. A change made before this point could still be
        // drawn in the ordinary way and would test nothing.
        player.AwaitGone("Slot1");
        make();
        // Gives the hidden base some frames in which it could react to the change, so that a wrong
        // reaction would come to light below.
        ScreenPlayer::PlayFrames(30);
        AppViewModel::Forms()->Close();
        player.AwaitGone("QuestsForm");
        player.Await("Slot1");
        // The checks below don't wait, and a node that should be absent can't be awaited in
        // advance. The base therefore gets time to settle first.
        ScreenPlayer::PlayFrames(30);
        for (const auto* node : shown) EXPECT_TRUE(player.Shows(node)) << node;
        for (const auto* node : hidden) EXPECT_FALSE(player.Shows(node)) << node;
    }
}

// Checks that a finished building shows a tick, and that a tap on it plays the flash. This must
// work after a refused tap, for a building in plain view and for one that was finished behind a
// window.
TEST(SectorScreensTest, AFinishedBuildingIsCelebratedEachTime) {
    constexpr int32_t Mine = BuildingTypeId::BuildingIdTitaniteShaft, MineSlot = 27;
    constexpr int64_t MineId = 1000 + Mine;
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) { StartBuilding(data, Mine, MineSlot); });
    player.Enter();
    LookAt(player, MineSlot);
    player.Await("Slot27/b_104/Site");
    player.server.Post("clock", R"({"Advance": "10m"})");
    player.Tap("PeriodicQuestCompletePopup/Box/Answers/Ok");  // Troops are ready too.
    // If the server refuses the tap, the tick appears again.
    player.server.Post("faults", R"([{"Method": "SceneManager.ResetBuildingCompleted", "Code": 1, "Message": "No"}])");
    player.Tap("Slot27/b_104/Done");
    player.Tap("ErrorPopup/Box/Buttons/0");
    // The first pass takes the tick that has come back after the refusal. The second one finishes
    // a further level while the base is hidden, which must bring a new tick.
    for (const bool wasBuiltBehindAWindow : {false, true}) {
        SCOPED_TRACE(wasBuiltBehindAWindow);
        if (wasBuiltBehindAWindow) {
            AppViewModel::Forms()->Open(FormType::QuestsForm);
            player.Await("QuestsForm");
            player.AwaitGone("Slot1");
            {
                auto user = AppModel::EditUser();
                const auto mine = user.Sector().GetBuilding(MineId);
                // The level is finished directly in the model here, so the test also sets the flag
                // for the tick itself.
                mine->GraphicsInfo->ShowCompleted = true;
                mine->ConstructionInfo->FinishLevel();
            }
            AppViewModel::Forms()->Close();
        }
        player.Tap("Slot27/b_104/Done");
        player.Await("Slot27/b_104/Flash/Ring");
        // The flash must be gone before the next pass. Otherwise that pass could find the old
        // flash and succeed without a new one.
        player.AwaitGone("Slot27/b_104/Flash");
    }
}

TEST(SectorScreensTest, TheRadarTellsWhatItFindsAsSoonAsItStands) {
    ScreenPlayer player;
    // The lambda below fills this in through its reference. The path of the radar is put together
    // from it after the game has started.
    int32_t slot = 0;
    Prepare(player, [&](UserGameData& data) {
        // The prepared base must contain a radar, because its slot and its construction are used
        // right away.
        const auto radar = data.Sector->SectorScene->SceneObjects.FirstOrDefault([](const auto& building) {
            return building->TypeId == BuildingTypeId::BuildingIdIndustrialRadar;
        });
        slot = radar->GraphicsInfo->SlotId;
        radar->ConstructionInfo->Level = 0;
    });
    player.Enter();
    LookClosely(player);
    const auto count = "Slot" + std::to_string(slot) + "/b_138/Details/Near/Count";
    // Shows that numbers are visible on buildings by now. Without this wait, the missing number on
    // the radar could simply mean that nothing has been drawn yet.
    player.Await("Slot1/b_110/Details/Near/Count");
    EXPECT_FALSE(ScreenPlayer::Shows(count));
    // The guard is a temporary object here and ends with this statement, before the test waits for
    // the screen.
    AppModel::EditUser()
        .Sector()
        .GetBuildingByType(BuildingTypeId::BuildingIdIndustrialRadar)
        ->ConstructionInfo->FinishLevel();
    player.Await(count);
    LookAt(player, slot);
    player.TakePicture("RadarNumbers");
    player.Tap(count + "/Finds");
    player.Await("RaidLocationsForm");
}

/// Returns the names of the tabs of the action panel that are marked as open.
std::string FindOpenTabs() {
    // The names are joined without a separator. One open tab gives just its name, none gives an
    // empty text, and two give something like "BuildArmy", which equals no single name. A
    // comparison with one name thus also proves that no other tab is open.
    std::string names;
    for (const std::string tab : {"Build", "Research", "Training", "Tracking", "Hero", "Army"})
        if (ScreenPlayer::Shows("ActionPanel/Buttons/" + tab + "Button/Mark")) names += tab;
    return names;
}

TEST(SectorScreensTest, TallScreensShowTheBuildingsBesideTheCommandCentre) {
    ScreenPlayer player;
    // The size is set before the game is entered, so the base is laid out for the tall screen from
    // the start.
    Screen::SetSize(540, 1170);
    player.Enter();
    player.Await("Slot5/b_108/Boost");
    // A position at or below 0 would lie beyond the left edge of the screen.
    EXPECT_GT(ScreenPlayer::PlaceOf("Slot5/b_108/Boost").x, 0);
}

TEST(SectorScreensTest, TheRowOfJobsHasRoomForAllJobsAndALargeArmy) {
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) { data.TroopsData->Troops->AddTroops(*New<Troops>(1, 123'400)); });
    player.Enter();
    constexpr int64_t Cap = 2;
    New<UpgradeInventoryItemCmd>(Cap)->Execute();
    {
        auto user = AppModel::EditUser();
        // The march is put straight into the model. It gets its payload and its travel time before
        // it joins the units, and with eight hours to go it is still on its way when the picture
        // is taken.
        const auto march = user.Units().CreateUnit(AppModel::UserId(), 1004, MapObjectTypeId::UserOrLocation);
        const auto payload = New<TroopsPayload>();
        payload->Order = TroopsOrderId::Robbery;
        payload->Troops = New<Troops>();
        march->SetPayload(payload);
        march->MoveForward(user.Normalization().Time(), TimeSpan::FromHours(8));
        user.Units().Add(march);
    }
    for (const std::string tab : {"Build", "Research", "Training", "Tracking", "Army"})
        player.Await("ActionPanel/Buttons/" + tab + "Button/Time");
    player.TakePicture("AllJobs");
}

TEST(SectorScreensTest, ASecondTapOnAJobClosesItsPanel) {
    ScreenPlayer player;
    // Without orders, the training has no button while the panel is closed. Its button appears
    // when the panel opens, which is what makes the second tap interesting.
    Prepare(player, [](UserGameData& data) { data.TroopsData->TroopsFactory->Orders.Clear(); });
    player.Enter();
    SendRobbers(AppModel::UserId(), 1004);
    player.Await("ActionPanel/Buttons/TrackingButton");
    // The place is noted before the panel opens, because the additional button can move the
    // others. The player taps the same spot twice, and this must close the panel instead of
    // opening the tab of a neighbour.
    const auto place = ScreenPlayer::PlaceOf("ActionPanel/Buttons/TrackingButton");
    player.Tap("ActionPanel/Buttons/TrackingButton");
    player.Await("ActionPanel/Pages/Tracking");
    ScreenPlayer::PlayFrames(30);
    ScreenPlayer::TapAt(place);  // The button for training is visible now, too.
    player.AwaitGone("ActionPanel/Pages/Tracking");
    // The page for tracking is gone, but the tap could have opened another tab in its place. An
    // empty text rules that out.
    EXPECT_EQ(FindOpenTabs(), "");
}

// Follows one player through the action panel, the treasures, the quests and the harbour. The
// parts share one game, so the open tab, the resources and the level that one part leaves behind
// are the start of the next.
TEST(SectorScreensTest, ThePlayerSeesWhatGoesOn) {
    ScreenPlayer player({"-resources_incoming_limit_disabled"});
    // Without outposts, the builder of outposts doesn't count.
    Prepare(player, [](UserGameData& data) { data.ExternalSlotsData->BuildingsData->Buildings.Clear(); });
    player.Enter();
    player.Await("ActionPanel/Buttons/BuildButton");
    EXPECT_FALSE(player.Shows("ActionPanel/Buttons/TrackingButton")) << "No troops are on their way.";
    player.Tap("ActionPanel/Buttons/BuildButton");
    player.Await("ActionPanel/Pages/Build/Title", "Construction (2/2)");
    player.TakePicture("ActionPanelBuild");
    EXPECT_EQ(FindOpenTabs(), "Build");
    ScreenPlayer::PressBack();
    player.AwaitGone("ActionPanel/Pages/Build");
    EXPECT_EQ(FindOpenTabs(), "");
    EXPECT_FALSE(player.Shows("AlertPopup"));  // The game must not ask whether the player wants to quit.

    // While the panel is open, a tap on a building only closes the panel. The next tap opens the building.
    player.Tap("ActionPanel/Buttons/More");
    player.Tap("ActionPanel/Buttons/TrackingButton");
    player.Await("ActionPanel/Pages/Tracking");
    player.Tap("Slot5/b_108");
    player.AwaitGone("ActionPanel/Pages/Tracking");
    // A form that opened by mistake would need a few frames to appear, so the check must not come
    // at once.
    ScreenPlayer::PlayFrames(10);
    EXPECT_FALSE(AppViewModel::Forms()->CurrentForm());
    player.Tap("Slot5/b_108");
    player.Await("BuildingInfoForm");
    AppViewModel::Forms()->Close();
    player.AwaitGone("BuildingInfoForm");
    player.Tap("ActionPanel/Buttons/More");
    player.Await("ActionPanel/Pages/Tracking");  // the tab that was open last
    // The tab for tracking is open now, and a tap on an open tab would close the panel. The list
    // therefore begins with another tab, and no tab follows itself.
    for (const std::string tab : {"Research", "Training", "Tracking", "Army"}) {
        player.Tap("ActionPanel/Buttons/" + tab + "Button");
        player.TakePicture("ActionPanel" + tab);
        EXPECT_EQ(FindOpenTabs(), tab);
    }
    player.Tap("ActionPanel/Buttons/ResearchButton");
    player.Tap("Pages/Research/0/Boost");
    player.Await("Pages/Research/0/Remarks/Help", "Alliance help: 0 of 3");
    player.TakePicture("ActionPanelHelp");
    player.Tap("ActionPanel/Buttons/ArmyButton");
    player.Await("Pages/Army/0/Figures/Count/Value", "189");
    EXPECT_FALSE(player.Shows("Pages/Army/0/Texts/Allied"));
    {
        // The unit belongs to user 1002 and its target is the player, 1001. Its 25 soldiers must
        // show up as allied troops and not among the 189 of the player.
        const auto help = FromNames<Unit>(
            R"({"UnitId":900,"OwnerUserId":1002,"TargetUserId":1001,
                "TroopsPayload":{"Order":5,"Troops":{"CountByType":{"1":25}}}})");
        help->StateInTargetSector = New<UnitStateInSector>();
        AppModel::EditUser().Units().Add(help);
    }
    player.Await("Pages/Army/0/Texts/Allied", "25 allied troops");
    player.TakePicture("ActionPanelArmy");
    player.Tap("Pages/Army/0");
    player.Await("CommandCenter");
    player.Tap("CommandCenter/Header/Close");

    LookAt(player, 64);
    player.TakePicture("Treasures");
    // Returns a condition that Await can call repeatedly. The inner lambda copies the amount,
    // because the parameter no longer exists when the condition is called.
    const auto holds = [](double titanite) {
        return [=] { return AppModel::ReadUser().Resources().Raw()->Titanite >= titanite; };
    };
    // The storage must be full before the treasure is tapped, so the test gives far more than it
    // needs and waits until the limit is reached.
    const double most = AppModel::ReadUser().Resources().ResourcesLimit->Titanite;
    player.server.Post("give", R"({"Titanite": 1000000})");
    player.Await(holds(most));
    player.Tap("Treasures/Titanite/Box");
    // The resources stay in the treasure.
    player.Await("Treasures/Titanite/Signs/StoresFull/Panel/Text", "Your storage is full");
    player.TakePicture("StoresFull");
    player.server.Post("give", R"({"Titanite": -1000})");
    // Waits until there is room for the 300 of the treasure. With a limit of 10,000, the amount
    // must fall below 9,500, which leaves more than 500 free. The margin allows for titanite that
    // comes in meanwhile.
    player.Await([&] { return !holds(most - 500)(); });
    AppModel::Settings().SetAnimationEnabled(SettingState::Disabled);  // The gain is shown even without animations.
    const auto visibility = [] { return SceneNode::Find("Treasures/Titanite/Signs/Gain")->Get<CanvasGroup>()->Alpha; };
    player.Tap("Treasures/Titanite/Box");
    player.Await("Treasures/Titanite/Signs/Gain/Line/Value", "+300");
    EXPECT_FALSE(player.Shows("Treasures/Titanite/Box"));
    ScreenPlayer::PlayFrames(10);
    // The sign must be fully visible, not just present, although no animation fades it in.
    EXPECT_EQ(visibility(), 1);
    AppViewModel::Forms()->Open(FormType::QuestsForm);
    player.Await("QuestsForm");
    AppViewModel::Forms()->Close();
    player.AwaitGone("QuestsForm");
    EXPECT_EQ(visibility(), 0) << "The gain must disappear when the player opens a screen";
    // The remaining steps run with animations again, as the steps before did.
    AppModel::Settings().SetAnimationEnabled(SettingState::Enabled);
    LookAt(player, 45);
    player.TakePicture("SectorQuests");
    player.Tap("DailyQuests/Daily/Pad");
    player.Await("DailyQuestsForm");
    player.Tap("DailyQuestsForm/Header/Close");
    {
        const auto user = AppModel::EditUser();
        // This is the highest level at which the quests are still locked, since the message names
        // level 5.
        user.RawGameData()->Account->Level = 4;
        user.RawGameData()->QuestData->DailyData = nullptr;
    }
    player.Tap("DailyQuests/Daily/Pad");
    player.Await("AlertPopup/Box/Message", "Daily quests unlock at level 5.");
    player.Tap("AlertPopup/Box/Answers/First");
    player.AwaitGone("AlertPopup");
    LookAt(player, 37);
    player.Await("Harbour/Sea/Ship");
    player.TakePicture("Harbour");
    player.Tap("Harbour/Sea/Ship");
    player.Await("PeriodicQuestsForm");
}

/// At most three buildings have the mark for a recommended upgrade, also when the player can afford more upgrades.
TEST(SectorScreensTest, ThreeUpgradesAreRecommended) {
    ScreenPlayer player;
    player.Enter();
    // Builds the path of the mark for each building of the model and keeps the paths that are
    // visible. The result holds copies of the texts, so it stays valid after the user data has
    // been released.
    const auto findMarks = [] {
        std::vector<std::string> marks;
        const auto user = AppModel::ReadUser();
        for (const auto& building : user.Sector().Buildings()) {
            // Such a building has no slot, so no path can be formed for it.
            if (!building->GraphicsInfo) continue;
            const auto path = Format("Slot{0}/b_{1}/Details/Upgrade", building->GraphicsInfo->SlotId, building->TypeId);
            if (ScreenPlayer::Shows(path.View())) marks.emplace_back(path.View());
        }
        return marks;
    };
    player.Await([&] { return findMarks().size() == 3; });
    // A tap on a mark opens the building.
    player.Tap(findMarks().back());
    player.Await([] { return AppViewModel::Forms()->CurrentForm() != nullptr; });
    AppViewModel::Forms()->Close();
    // All builders are free now, but without titanite and gold, only the mines of level 4 and higher can be upgraded.
    player.server.Post("clock", R"({"Advance": "2h"})");
    // Returns a copy, because the guard that protects the original ends with the statement.
    const auto resources = [] { return AppModel::ReadUser().Resources().Raw()->Clone(); };
    player.Await([] { return !AppModel::ReadUser().Sector().Buildings().Any(&SceneObject::InProgress); });
    // Takes away what the player owns by giving a negative amount. Titanite can be a fraction and
    // is rounded down, so of 1234.7 the server takes 1234 and 0.7 remains, and the amount doesn't
    // fall below zero.
    player.server.Post("give", R"({"Titanite": )" + std::to_string(-std::floor(resources()->Titanite)) +
                                   R"(, "GoldMoney": )" + std::to_string(-resources()->GoldMoney) + "}");
    // Some titanite may come in while the test waits, so less than 100 counts as none.
    player.Await([&] { return resources()->Titanite < 100 && findMarks().size() == 3; });
    // With titanite, buildings of lower levels can be upgraded too. They get the marks of the mines.
    AppModel::EditUser().Resources().Add(*Resources::FromTUM(9000, 0, 0));
    // There are three marks before and after the change, so there is nothing to wait for. The
    // frames give the marks time to move, and a fourth one time to appear by mistake.
    ScreenPlayer::PlayFrames(120);
    EXPECT_EQ(findMarks().size(), 3u);
}

TEST(SectorScreensTest, TroopsOfTheFutureAreInTrainingToo) {
    ScreenPlayer player;
    player.Enter();
    // AddOrder reports through this variable whether the training has begun. The screens are
    // examined only after that is confirmed.
    bool isStarted = false;
    {
        auto user = AppModel::EditUser();
        user.Troops().Factory().AddOrder(*StaticData::GetObjectType(10001), 5, user.Normalization().Time(), 1,
                                         isStarted);
    }
    EXPECT_TRUE(isStarted);
    player.Tap("ActionPanel/Buttons/TrainingButton");
    player.Await("Pages/Training/5/Texts/Name");
    player.TakePicture("ActionPanelFuture");
    // The entry in the panel leads to the page of the shop with the queues, where the same order
    // must have a progress bar.
    player.Tap("Pages/Training/5");
    player.Await("UnitShopForm/Pages/Queue/Content/Queues/0/First/Bar");
}

}
}
