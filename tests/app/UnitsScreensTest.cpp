/*
 * Plays through the troop, hospital, defence and bunker screens as a user would and checks both
 * what is shown and what the user model holds. A test creates a ScreenPlayer with feature
 * settings, changes the start data through Prepare where it needs to, calls Enter and then opens
 * forms directly or by tapping. Screens and commands finish some frames later, so steps are joined
 * by Await, which polls for a node, a text or a condition. Settings and start data have to be in
 * place before Enter, because the screens are built from them. Guards from ReadUser and EditUser
 * are kept in short scopes between these waits.
 */
#include <algorithm>
#include <gtest/gtest.h>

#include "app/PreparedPlayer.h"
#include "base/Clone.h"
#include "engine/layout/RectTransform.h"
#include "engine/widgets/Image.h"
#include "model/army/HospitalWrapper.h"
#include "model/army/LossesType.h"
#include "model/army/Troops.h"
#include "model/army/TroopsFactory.h"
#include "model/army/TroopsTypeId.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/UserHospitalData.h"
#include "model/army/UserTroopsData.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/heroes/UserSkillData.h"
#include "model/market/BlackMarketCommands.h"
#include "model/market/BlackMarketTroopsType.h"
#include "model/market/UserSubscriptionData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectFactory.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/User.h"
#include "model/player/UserAccount.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/sector/Scene.h"
#include "model/sector/Sector.h"
#include "model/sector/SectorWrapper.h"
#include "model/sector/UserCitySkinData.h"
#include "screens/boosts/BoostState.h"
#include "screens/boosts/BoostsHelper.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/FormOpener.h"
#include "screens/forms/MarketStates.h"
#include "screens/forms/TroopsStates.h"
#include "screens/notifications/TroopsRankNotices.h"
#include "screens/quests/QuestsUtils.h"
#include "screens/troops/home/BattleExpContext.h"
#include "support/FromNames.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {
namespace {

// Goes through three ways back for lost troops in one session: healing in groups, buying one on
// the black market and reviving the rest. The parts build on each other, as the selection made on
// the Hospital page is used again after the visit to the market.
TEST(UnitsScreensTest, ThePlayerHasHisLossesBack) {
    // The queue size of 3 belongs to the loops and texts below: three groups are started, the
    // alert names 3 groups, and the boosts count down from 2 to 0. Change them together.
    ScreenPlayer player({"hospital_enabled", "hospital_healing_enabled", "hospital_MaxHealingQueueSize:3",
                         "hospital_HealingTimePercentsInfantry:2000"});
    // Both kinds are needed. The Paid losses are the ones that the market part counts and that the
    // Hospital page revives at the end.
    Prepare(player, [](UserGameData& data) { LoseTroops(data, {LossesType::Free, LossesType::Paid}); });
    player.Enter();
    AppViewModel::Forms()->Open(New<HospitalFormState>());
    player.Await("Healing/Content/Healing/Losses/List/0");
    player.TakePicture("Healing");
    player.Tap("Healing/Content/Healing/Losses/Choice/Most");
    player.Await("Healing/Footer/Losses/Buttons/Heal/Start");
    player.TakePicture("HealingSelected");
    // All goes over the limit for one healing and brings up the TooLong text, while Most stays
    // within it. Going back to Most must therefore remove the text again.
    player.Tap("Healing/Content/Healing/Losses/Choice/All");
    player.Await("Healing/Footer/Losses/Costs/TooLong");
    player.TakePicture("HealingTooLong");
    player.Tap("Healing/Content/Healing/Losses/Choice/Most");
    player.AwaitGone("Healing/Footer/Losses/Costs/TooLong");
    // Returning troops must not change the selection.
    const auto chosen = player.Read("Healing/Content/Healing/Losses/List/0/Quantity/Number");
    // The event is raised by hand and no troops change, so a different number afterwards could
    // only come from the screen refreshing itself.
    AppModel::EditUser().Troops().OnTroopsChanged.Enqueue();
    // The expected result is that nothing changes, which can't be awaited. A few frames give the
    // screen time to handle the event instead.
    ScreenPlayer::PlayFrames(5);
    EXPECT_EQ(player.Read("Healing/Content/Healing/Losses/List/0/Quantity/Number"), chosen);
    // Without this check, the comparison above would also pass with nothing selected, as 0 before
    // and 0 after. Read returns the text with a line break at the end.
    EXPECT_NE(chosen, "0\n");
    // Only some troops are healed at a time. The others wait.
    const auto inQueue = [] {
        // The user is read anew on each call, so Await sees the current state. No healing at all
        // counts as 0, which the last boost below relies on.
        const auto user = AppModel::ReadUser();
        return user.Troops().Healing() ? user.Troops().Healing().Count() : 0;
    };
    for (const int32_t groups : {1, 2, 3}) {
        // The slider picks a part of the first row, so troops are left for the next group.
        // Choosing all of them would leave the later rounds without any.
        player.Tap("Healing/Content/Healing/Losses/List/0/Quantity/Slider");
        player.Tap("Healing/Footer/Losses/Buttons/Heal/Start");
        // Waiting for the exact count keeps the orders apart: the second tap on Start comes after
        // the first group has reached the queue, and so on.
        player.Await([&] { return inQueue() == groups; });
    }
    // Groups are numbered from 0, so this is the third one, started last.
    player.Await("Healing/Content/Healing/Groups/2/State", "Waiting for a free slot");
    player.Await("Healing/Content/Healing/Alert",
                 "The Hospital only has room for 3 groups. Collect a group as soon as it's healed.");
    player.TakePicture("HealingQueue");
    // When the player speeds up the healing, the next troops follow.
    for (const int32_t left : {2, 1, 0}) {
        // One boost finishes one group, so the three groups go down to 2, 1 and 0.
        player.Tap("Healing/Content/Healing/Now/Boost");
        player.Await([&] { return inQueue() == left; });
        // Only the first round goes on to the restart. The two groups left must survive it,
        // because the next rounds boost them in the newly started game.
        if (left != 2) continue;
        player.Quit();
        player.Start();
        // A restart drops the open forms, so the hospital is opened again, but not before the main
        // scene is there.
        player.AwaitScene(SceneId::Main);
        AppViewModel::Forms()->Open(New<HospitalFormState>());
    }
    player.Tap("HospitalForm/Tabs/Hospital");
    player.Await("Hospital/Content/Others", "You can heal other troops without gold under “Healing”.");
    player.Await("Hospital/Content/Losses/List/0");
    player.Tap("Hospital/Content/Losses/Choice/All");
    player.TakePicture("HospitalSelected");
    // The black market also offers to revive lost troops.
    AppViewModel::Forms()->Open(FormType::BlackMarketForm, New<BlackMarketState>(Categories::Hospital));
    player.Await("BlackMarketForm/Window/Content/Sections/3/Items/0/Buttons/Buy");
    player.TakePicture("MarketLosses");
    // Counts the Paid losses of type 1. The purchase below must lower this number by exactly one.
    const auto fallen = [] {
        return AppModel::ReadUser().Hospital().GetLossesByType(LossesType::Paid)->CountByType[1];
    };
    const auto before = fallen();
    player.Tap("BlackMarketForm/Window/Content/Sections/3/Items/0/Buttons/Buy");
    // The model alone isn't enough: the waiting view must be gone too, or the back key would be
    // pressed while it is still up.
    player.Await([&] { return fallen() == before - 1 && !AppViewModel::WaitingView()->Active; });
    // The player returns to the selected troops.
    ScreenPlayer::PressBack();
    // Nothing is selected again here. The tap works because the choice of All from before the
    // market visit is still in place.
    player.Tap("Hospital/Footer/Losses/Buttons/Chosen/Revive");
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
    player.Await("Hospital/Content/Losses/Empty");
}

// With the healing feature off, the same Healing page offers a Free button under the chosen
// troops, and one tap empties the list without a queue. Massacre losses stay on their own tab and
// have a separate way back.
TEST(UnitsScreensTest, WithoutHealingFreeLossesComeBackAtOnce) {
    // The minus in front of the key switches the feature off. The first test passes the same key
    // without it.
    ScreenPlayer player({"-hospital_healing_enabled"});
    Prepare(player, [](UserGameData& data) { LoseTroops(data, {LossesType::Free, LossesType::Massacre}); });
    player.Enter();
    AppViewModel::Forms()->Open(New<HospitalFormState>());
    player.Tap("Healing/Content/Healing/Losses/Choice/All");
    player.TakePicture("HospitalFree");
    player.Tap("Healing/Footer/Losses/Buttons/Chosen/Free");
    player.Await("Healing/Content/Healing/Losses/Empty");
    player.TakePicture("HospitalEmpty");
    player.Tap("HospitalForm/Tabs/Massacre");
    player.Await("Massacre/Content/Massacre/Banner/Ways/Revive");
    player.TakePicture("HospitalMassacre");
    player.Tap("Massacre/Content/Massacre/Banner/Ways/Revive");
    // Revive leads out of the hospital, so the sign of success is that the whole form goes away.
    player.AwaitGone("HospitalForm");
}

// Checks the limit of the insurance from both sides: choosing all losses opens a popup instead of
// reviving, while a smaller choice goes through.
TEST(UnitsScreensTest, AnInsuranceBringsBackWhatOthersHaveKilled) {
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) {
        LoseTroops(data, {LossesType::Paid});
        // This needs HospitalData with at least one kit, so keep it after LoseTroops.
        data.HospitalData->ResurrectionKits[0]->IsPvP = true;
        const auto own = New<Subscription>();
        own->IsActive = true;
        // Both dates count from the time in the game data and not from the system clock, so the
        // subscription is still running whenever the test is run.
        own->ExpirationDate = own->BonusesExpirationTime = data.NormalizationTime.AddDays(10);
        // The limit must lie below the number of lost troops, or choosing all of them wouldn't
        // open InsuranceLimitPopup. It must also leave room for the part that the slider selects.
        own->InsuranceLimit = 15;
        data.SubscriptionData = New<UserSubscriptionData>();
        data.SubscriptionData->CurrentSubscription = own;
    });
    player.Enter();
    const auto state = New<HospitalFormState>();
    state->TabToOpen = HospitalTab::Hospital;  // The insurance has another tab, which opens instead.
    AppViewModel::Forms()->Open(state);
    player.Tap("Subscription/Content/Losses/Choice/All");
    player.TakePicture("HospitalInsurance");
    player.TapCaption("forms-hospital-free");
    player.Await("InsuranceLimitPopup");
    player.TakePicture("InsuranceLimit");
    AppViewModel::Popups()->CloseAllPopups();
    // A tap on the slider selects only some of the troops.
    player.Tap("Subscription/Content/Losses/List/0/Quantity/Slider");
    player.TapCaption("forms-hospital-free");
    // Any count below 20 passes, because the number revived depends on where the tap hits the
    // slider.
    player.Await([] { return AppModel::ReadUser().Hospital().GetSubscriptionLosses()->Get(1) < 20; });
    player.TakePicture("HospitalInsured");
}

// Reads the listed bonuses back from the screen and adds them up, so it compares the page with
// itself and needs no fixed total.
TEST(UnitsScreensTest, ThePlayerSeesWhatDefendsHim) {
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) {
        // The last argument is the slot that the building stands on.
        Build(data, BuildingTypeId::BuildingIdDefenseCenter, 12);
        Build(data, BuildingTypeId::BuildingIdWomanStatue, 68);
        data.CitySkinsData->CurrentSkinTypeId = 2002;
    });
    player.Enter();
    AppViewModel::Forms()->Open(New<DefenseCenterState>());
    player.Await("Stats/Content/Sources/13/Bonuses", "+9%");
    EXPECT_FALSE(ScreenPlayer::Shows("Stats/Content/Sources/14/Open"));  // The base has no slot for another monument.
    // The listed bonuses add up to the total.
    const auto readPercent = [](const std::string& node) {
        std::string text(SceneNode::Find(node)->Get<Text>()->GetText().View());
        std::ranges::replace(text, ',', '.');  // German numbers have a decimal comma
        // For example, “+9%” gives 9, and a text without a percent sign adds 0 to the sum.
        // std::stod stops at the first character that isn't part of the number, but throws if the
        // text doesn't begin with one.
        return text.find('%') == std::string::npos ? 0 : std::stod(text);  // the percentage comes first
    };
    double sum = 0;
    // The rows are numbered without gaps, so the first missing index ends the list. A shown row
    // must have a Bonuses node, as readPercent expects to find it.
    for (int i = 0; ScreenPlayer::Shows("Stats/Content/Sources/" + std::to_string(i)); ++i)
        sum += readPercent("Stats/Content/Sources/" + std::to_string(i) + "/Bonuses");
    // The values are parsed from text and added as doubles, so a small tolerance replaces an exact
    // comparison.
    EXPECT_NEAR(sum, readPercent("Stats/Content/Totals/Base/Value"), 0.01);
    player.TakePicture("DefenseCenter");
    player.Tap("DefenseCenterForm/Tabs/Bonuses");
    player.Await("Bonuses/Content/Total");
    player.TakePicture("DefenseCenterBonuses");
    player.Tap("Bonuses/Content/Built/Protocols/0/Next/Buy");
    // The base starts without this protocol, so one purchase brings it to 1 of 3.
    player.Await("Bonuses/Content/Built/Protocols/0/Head/Name", "Tower Shields 1/3");
}

// Follows one order of 10 traps from the form through the queue to the finished stock and checks
// at each stage how many more can be ordered. The last part checks that an order still goes
// through after its form has been closed.
TEST(UnitsScreensTest, ThePlayerLaysTraps) {
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) {
        Build(data, BuildingTypeId::BuildingIdDefenseCenter, 12);
        // The 20 traps of type 11000 fill the place for minefields, which is why their row has no
        // button to add more.
        data.TroopsData->TrapsStorage = New<Troops>(11000, 20);
    });
    player.Enter();
    AppViewModel::Forms()->Open(New<DefenseCenterState>());
    player.Await("Stats/Content/Sources/0/About/Name", "Minefield");
    // The base already has as many minefields as possible.
    EXPECT_FALSE(ScreenPlayer::Shows("Stats/Content/Sources/0/Open"));
    player.TakePicture("DefenseCenterWithTraps");
    player.Tap("Stats/Content/Sources/1/Open");  // This button leads to the barbed wire.
    player.Await("Traps/Content/Traps/1/Name", "Barbed Wire");
    player.Await("Traps/Content/Traps/5/Research/Caption", "Requires research");
    EXPECT_FALSE(ScreenPlayer::Shows("Traps/Content/Traps/5/CanBuild"));
    player.TakePicture("TrapsList");
    player.Tap("Traps/Content/Traps/1/CanBuild/Build");
    // No barbed wire exists yet, so the field offers all 20. The slider then halves this to 10.
    player.Await("DefenseCenterForm/Buying/Training/Quantity/Number/Text", "20");
    player.Tap("DefenseCenterForm/Buying/Training/Quantity/Slider");  // half of the possible number
    player.TakePicture("Traps");
    player.Tap("DefenseCenterForm/Buying/Training/Buttons/Train");
    player.Await("Pages/Queue/Content/Orders/Queue/First/Bar");
    player.TakePicture("TrapsQueue");
    ScreenPlayer::PressBack();
    player.Await("Traps/Content/Traps/1/Name");
    EXPECT_FALSE(ScreenPlayer::Shows("DefenseCenterForm/Buying"));
    // Finished traps aren't counted twice.
    player.clock->AdvanceMilliseconds(2 * 60'000);
    player.Tap("DefenseCenterForm/Tabs/Traps");
    // Some traps of the order must be finished and others not. The check that follows means
    // nothing without this mixed state.
    player.Await([] { return AppModel::ReadUser().Troops().GetTraps()->Get(11001) > 2; });
    player.Tap("Traps/Content/Traps/1/Name");
    // Of the 20 places, 10 are taken by the order, finished or not, so 10 remain. If the finished
    // traps counted both as stock and as part of the order, the number would be lower.
    player.Await("DefenseCenterForm/Buying/Training/Quantity/Number/Text", "10");
    // With the 2 minutes from above, this makes 10 minutes, enough to finish all 10 traps.
    player.clock->AdvanceMilliseconds(8 * 60'000);
    player.TellTime();
    player.Tap("DefenseCenterForm/Tabs/Traps");
    player.Await("Traps/Content/Traps/1/Count", "10/20");
    player.Await("TopNotificationPopup/Banner/Line/Text", "Construction complete: Barbed Wire × 10");
    player.Tap("Traps/Content/Traps/0/Name");
    player.TakePicture("TrapsFull");
    player.Tap("Traps/Content/Traps/0/Research");  // This button opens the research that improves traps.
    player.Await("ScientificCenterForm/Pages/Castle");
    player.TakePicture("TrapsResearch");
    // The player closes the screen while the order waits for the answer to another command.
    AppViewModel::Forms()->Open(New<DefenseCenterState>(DefenseCenterTab::Traps));
    player.Tap("Traps/Content/Traps/1/CanBuild/Build");
    player.Await("DefenseCenterForm/Buying/Training/Quantity/Number/Text", "10");
    // The delay must be set before the next command is sent. It keeps that command unanswered
    // while the order is given and the form is closed.
    player.SetLatency(TimeSpan::FromSeconds(10));
    // This purchase just keeps the connection busy, so that the order for traps has to wait behind
    // it.
    New<BuyBlackMarketItemCmd>(401, false, 1)->Execute();
    player.Tap("DefenseCenterForm/Buying/Training/Buttons/Train");
    AppViewModel::Forms()->Close();
    player.AwaitGone("DefenseCenterForm");
    // The queue page must still open once the order is through, although the form that gave the
    // order no longer exists.
    player.Await("Pages/Queue/Content/Orders/Queue/First/Bar");
}

// Removes the building from the start data, builds it from its own page and then opens another tab
// to see that the form now works as usual.
TEST(UnitsScreensTest, WithoutADefenceCentreItsPageOffersToBuildOne) {
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) {
        data.Sector->SectorScene->SceneObjects.RemoveAll(
            [](const auto& building) { return building->TypeId == BuildingTypeId::BuildingIdDefenseCenter; });
    });
    player.Enter();
    AppViewModel::Forms()->Open(New<DefenseCenterState>(DefenseCenterTab::BuildingInfo));
    const std::string page = "DefenseCenterForm/Pages/Info/";
    player.Await(page + "Footer/Construction/Buttons/Instant");
    player.TakePicture("DefenseCenterToBuild");
    player.Tap(page + "Footer/Construction/Buttons/Instant");
    // Instant skips the construction time, so the page goes straight from the offer to level 1.
    player.Await(page + "Content/Building/Head/Plate/Level", "Level 1/3");
    player.Tap("DefenseCenterForm/Tabs/Traps");
    player.Await("Traps/Content/Traps/0");
}

// Fills the robot slots one by one. As long as a slot is free, the button on the robots' row leads
// to the shop, and after that to the robot being built.
TEST(UnitsScreensTest, ARobotIsReplacedOnceItStandsThere) {
    ScreenPlayer player;
    player.Enter();
    AppViewModel::Forms()->Open(New<DefenseCenterState>());
    const std::string robots = "Stats/Content/Sources/12/", info = "BuildingInfoForm/Window/Footer/Construction/";
    player.Await(robots + "About/Name", "Robots");
    player.Tap(robots + "Open");
    // The local server builds robots at once. On other servers, they take a while. So start them only in the client.
    for (const int32_t slot : {45, 46}) {
        player.Tap("BuildingShopForm/Window/Content/Buildings/0");
        player.Await(info + "Buttons/Action");
        {
            // The inner block ends the edit before the next Await, so the screen can read the user
            // with the new robot in it.
            const auto user = AppModel::EditUser();
            const auto robot =
                SceneObjectFactory::MakeBuyingBuilding(StaticData::GetObjectType(BuildingTypeId::BuildingIdRobot1),
                                                       slot, /*isMirrored=*/false, SceneLayer::Default);
            // This gives 1045 and 1046, so the two robots don't share an id.
            robot->Id = 1000 + slot;
            // Start and finish are taken from the game's own time. The finish lies a minute ahead,
            // so the robot counts as under construction while the test looks at it.
            robot->ConstructionInfo->ConstructionStartTime = user.RawGameData()->NormalizationTime;
            robot->ConstructionInfo->ConstructionFinishTime = user.RawGameData()->NormalizationTime.AddMinutes(1);
            // The robot is placed last, when its id and times are set, so the scene doesn't get a
            // half-filled object.
            user.Sector().PlaceObject(robot);
        }
        player.Await(info + "Running");
        // Going back leads to the shop, where the next round taps the first building again.
        ScreenPlayer::PressBack();
    }
    player.Tap(robots + "Open");  // The last slot is occupied, so the button opens the running construction.
    player.Await(info + "Running");
}

// Runs the same checks for a turret and a robot: a broken building offers a repair as its one
// action, without a cost or an instant option, and the repair then counts as work in progress.
TEST(UnitsScreensTest, WhatIsBrokenIsRepairedBeforeAnythingElse) {
    ScreenPlayer player;
    // These are slot numbers. The robot is built in Prepare, but the turret isn't, so slot 37 must
    // already be occupied in the start data.
    constexpr int32_t Turret = 37, Robot = 45;
    Prepare(player, [](UserGameData& data) {
        Build(data, BuildingTypeId::BuildingIdRobot1, Robot);
        for (const auto& each : data.Sector->SectorScene->SceneObjects) {
            // Objects without GraphicsInfo have no slot to compare, so they are skipped before
            // SlotId is read.
            if (!each->GraphicsInfo || (each->GraphicsInfo->SlotId != Turret && each->GraphicsInfo->SlotId != Robot))
                continue;
            // The whole object is replaced, so apart from Broken, the building has default values
            // here.
            each->BuildingInfo = New<BuildingObjInfo>();
            each->BuildingInfo->Broken = true;
        }
    });
    player.Enter();
    for (const auto place : {Turret, Robot}) {
        // The reference is declared outside the block because it is used after the read guard has
        // ended, both to open the form and to check the repair.
        UserRef<SceneObject> building;
        {
            const auto user = AppModel::ReadUser();
            building.Set(user, user.Sector().GetBuildingOnSlot(place));
        }
        AppViewModel::Forms()->Open(New<BuildingInfoState>(building));
        player.Await("BuildingInfoForm/Window/Footer/Construction/Buttons/Action/Caption", "Repair");
        EXPECT_FALSE(ScreenPlayer::Shows("BuildingInfoForm/Window/Footer/Construction/Buttons/Action/Cost"));
        EXPECT_FALSE(ScreenPlayer::Shows("BuildingInfoForm/Window/Footer/Construction/Buttons/Instant"));
        player.TakePicture(place == Robot ? "BrokenRobot" : "BrokenTurret");
        player.Tap("BuildingInfoForm/Window/Footer/Construction/Buttons/Action");
        player.Await([&] {
            // The user may not be readable at the moment of a poll. Then the condition is simply
            // false and is tried again, and the building isn't looked up without a user.
            const auto user = AppModel::TryReadUser();
            return user && building.Get(user)->InProgress();
        });
        player.TakePicture(place == Robot ? "RobotInRepair" : "TurretInRepair");
        AppViewModel::Forms()->Close();
    }
}

// Sends troops to the bunker, looks at how an attack treats them and brings them home again. The
// parts depend on each other: the attack form has a bunker part because troops were hidden before,
// and the bunker is empty at the end because all of them return.
TEST(UnitsScreensTest, ThePlayerSeesHisTroopsAndHidesThem) {
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) { Build(data, BuildingTypeId::BuildingIdBunker, 12); });
    player.Enter();
    const auto state =
        New<TroopsInfoState>(TroopsFilterSettings::Owner(AppModel::UserId()), TroopsFilterCategories::ThisUserAll);
    AppViewModel::Forms()->Open(state);
    player.Await("TroopsInfo/Window/Content");
    player.TakePicture("TroopsInfo");
    AppViewModel::Forms()->Open(FormType::BunkerForm);
    player.Await("BunkerForm/Pages/Info/Content/Building");
    player.Tap("BunkerForm/Tabs/Troops");
    player.Await("BunkerForm/Pages/Troops/Footer/Hide");
    player.TakePicture("Bunker");
    player.Tap("BunkerForm/Pages/Troops/Footer/Hide");
    player.Await("TroopsSendingForm");
    player.TakePicture("BunkerSending");
    // The player selects more troops than the bunker can hold.
    player.Tap("TroopsSendingForm/Window/Content/Selection/All");
    player.Tap("TroopsSendingForm/Window/Footer/Order/Send");
    // The alert holds the order back and leaves the sending form open, so the selection can be
    // corrected there.
    player.Await("AlertPopup/Box/Message");
    ScreenPlayer::PressBack();
    player.AwaitGone("AlertPopup");
    // The game then selects as many troops as the bunker can hold. This needs no message.
    player.Tap("TroopsSendingForm/Window/Content/Selection/Best");
    player.Tap("TroopsSendingForm/Window/Footer/Order/Send");
    player.AwaitGone("TroopsSendingForm");
    // The form has closed by now, so the order was accepted. An alert at this point would mean
    // that the smaller selection was still too large.
    EXPECT_FALSE(player.Shows("AlertPopup"));
    // The bunker's limit counts the power of the troops. This is the same power that the list of troops shows.
    AppViewModel::Forms()->Open(FormType::BunkerForm);
    player.Tap("BunkerForm/Tabs/Troops");
    // The bunker holds 1,000 and the selection comes to 990, as close as it gets without going
    // over. The same 990 must appear as the attack value in the next line.
    player.Await("BunkerForm/Pages/Troops/Content/Troops/Room", "Troop power: 990/1,000");
    player.Await("BunkerForm/Pages/Troops/Content/Troops/Power/Powers/Attack/Value", "990");
    // An attack also takes hidden troops, unless the player leaves them out.
    constexpr int64_t Stranger = 1003;
    AppViewModel::Forms()->Open(
        FormType::TroopsSendingForm,
        New<TroopsSendingState>(
            TroopsFilterSettings::ThisUserOnSectorOrLocation(Stranger, {}, TroopsOrderId::Robbery),
            TroopsFilterCategories::ThisUserAll));
    const std::string content = "TroopsSendingForm/Window/Content/";
    // The box is marked from the start, without a tap.
    player.Await(content + "IncludeBunker/Box/Mark");
    player.TakePicture("BunkerAttack");
    player.Tap(content + "IncludeBunker");
    player.AwaitGone(content + "IncludeBunker/Box/Mark");
    // Choosing troops in the bunker part marks the box again by itself, so the two controls can't
    // contradict each other.
    player.Tap(content + "BunkerPart/Selection/All");
    player.Await(content + "IncludeBunker/Box/Mark");
    // Leaves without sending, so the hidden troops are still in the bunker for the last part.
    player.Tap("TroopsSendingForm/Header/Back");

    // The way back uses the same sending form, this time with the bunker as the source.
    player.Tap("BunkerForm/Pages/Troops/Footer/Return");
    player.Tap("TroopsSendingForm/Window/Content/Selection/All");
    player.Tap("TroopsSendingForm/Window/Footer/Order/Send");
    player.AwaitGone("TroopsSendingForm");
    AppViewModel::Forms()->Open(FormType::BunkerForm);
    player.Tap("BunkerForm/Tabs/Troops");
    player.AwaitGone("BunkerForm/Pages/Troops/Footer/Return");  // The bunker is empty.
}

// Takes one kind of troops through a whole rank: upgrade, boost, assigning a point and the notice
// at the end. Each stage shows other controls in the same row, and the test waits for these to
// know that the stage has been reached.
TEST(UnitsScreensTest, ThePlayerRaisesTheRankOfTroops) {
    ScreenPlayer player({"-troops_cross_kind_points_apply_enabled"});
    Prepare(player, [](UserGameData& data) {
        // One point is just enough for a single upgrade, so afterwards the row has none left to
        // ask for.
        data.Account->LevelUpPoints = 1;
        data.TroopsData->BattleExperienceByTroopsTierId = Dictionary<int32_t, double>::New();
        // The key 1 is the same id that the popup for assigning points is opened with below.
        data.TroopsData->BattleExperienceByTroopsTierId.Set(1, 150);
    });
    player.Enter();
    {
        const auto user = AppModel::ReadUser();
        // The lookup and the making of the reference share one read guard, so the building can't
        // change in between.
        const auto ground = user.Sector().GetBuildingByType(BuildingTypeId::BuildingLightBarracksBooster, 1);
        FormManagerExtensions::OpenBuilding(UserRef(user, ground));
    }
    const std::string trooper = "BattleExpForm/Pages/Upgrade/Content/Tiers/0/";
    player.Await(trooper + "Ready/Upgrade");
    player.TakePicture("BattleExp");
    // The upgrade has used up the level point, so the screen no longer asks for it.
    player.Tap(trooper + "Ready/Upgrade");
    player.Await(trooper + "Running/Boost");
    EXPECT_FALSE(player.Shows(trooper + "LevelPoints"));
    player.Tap(trooper + "Running/Boost");
    player.Tap("TroopsTierUpgradingBoostForm/Window/Content/Items/1/Use");
    player.AwaitGone("TroopsTierUpgradingBoostForm");
    // Assign replaces the boost button once the upgrade is finished, so it must be there before
    // the popup is opened.
    player.Await(trooper + "Assign");
    AppViewModel::Popups()->Open(New<BattleExpUnitExpState>(1));
    player.Await("BattleExpUnitExpPopup/Box/Attack/More");
    player.TakePicture("BattleExpPoints");
    // Defending troops can't use attack points.
    player.TapAt(player.PlaceOf("BattleExpUnitExpPopup/Box/Attack/More"));
    player.Tap("BattleExpUnitExpPopup/Box/Defence/More");
    player.Tap("BattleExpUnitExpPopup/Box/Answers/Apply");
    player.Tap("AlertPopup/Box/Answers/Second");  // The player keeps the other point.
    player.AwaitGone("BattleExpUnitExpPopup");
    player.Await([&] { return player.Tells("BattleExpForm/Pages/Upgrade/Content/Tiers/0", "+1 / 11"); });
    // The notice appears after the form has been closed, so the form has to go first.
    AppViewModel::Forms()->Close();
    player.Await("BattleExperienceActivatedPopup/Box/Troops/0");
    player.TakePicture("BattleExpNotice");
    player.Tap("BattleExperienceActivatedPopup/Box/Troops/0");
    player.AwaitGone("BattleExperienceActivatedPopup");
}

// Starts with one learned skill and free points, checks which rows this unlocks, and then takes a
// level back without confirming the change.
TEST(UnitsScreensTest, ThePlayerLearnsSkillsAndTakesThemBack) {
    ScreenPlayer player({"skill_tree_enabled"});
    Prepare(player, [](UserGameData& data) {
        data.SkillData = New<UserSkillData>();
        data.SkillData->SkillPoints = 3;
        const auto skill = New<Skill>();
        skill->TypeId = 1;
        skill->ConstructionInfo = New<ConstructionObjInfo>();
        // Level 2 of this skill is enough to open the next row but not the one after it, which the
        // checks for the locks on rows 1 and 2 rely on.
        skill->ConstructionInfo->Level = 2;
        data.SkillData->Skills = List<Ref<Skill>>{skill};
    });
    player.Enter();
    AppViewModel::Forms()->Open(FormType::ObeliskForm);
    player.Await("ObeliskForm/Window/Content/Rows/0");
    player.TakePicture("Obelisk");
    EXPECT_FALSE(player.Shows("ObeliskForm/Window/Content/Rows/1/0/Box/Lock"));
    EXPECT_TRUE(player.Shows("ObeliskForm/Window/Content/Rows/2/0/Box/Lock"));
    player.Tap("ObeliskForm/Window/Content/Rows/0/0/Box");
    player.Await("SkillInfoPopup/Box/Answers/Learn");
    player.TakePicture("SkillInfo");
    player.Tap("SkillInfoPopup/Box/Answers/Cancel");
    player.AwaitGone("SkillInfoPopup");
    player.Tap("ObeliskForm/Window/Footer/Change");
    player.Tap("ObeliskForm/Window/Content/Rows/0/0/Box/Discard/Less");
    // The point taken back is shown in brackets and isn't added to the 3 yet. The change is still
    // open, and the test ends without applying it.
    player.Await("ObeliskForm/Window/Content/Points", "Skill points: 3 (+1)");
    player.TakePicture("ObeliskChange");
}

// Opens the shop twice with one hint. The first opening must use the hint up, so the second shows
// no mark.
TEST(UnitsScreensTest, TheTroopsOfAQuestAreMarkedOnce) {
    constexpr int32_t Fury = 3;
    ScreenPlayer player;
    player.Enter();
    // The hint must be set before the shop opens, because the shop picks it up from there.
    QuestsUtils::Hints().QuestTroopTypeId = Fury;
    // Looks through the first three rows, so the test doesn't depend on the order in which the
    // shop lists the troops.
    const auto isMarked = [] {
        bool isThere = false;
        for (int i = 0; i < 3; ++i)
            isThere |= ScreenPlayer::Shows("Infantry/Content/Troops/" + std::to_string(i) + "/Card/Quest");
        return isThere;
    };
    AppViewModel::Forms()->Open(FormType::UnitShopForm);
    player.Await(isMarked);
    AppViewModel::Forms()->Close();
    // Without this wait, the next steps might still find the rows of the first shop.
    player.AwaitGone("UnitShopForm");
    AppViewModel::Forms()->Open(FormType::UnitShopForm);
    player.Await("Infantry/Content/Troops/0");
    // A missing mark can't be awaited. The frames give a wrong one time to appear after the row is
    // there.
    ScreenPlayer::PlayFrames(10);
    EXPECT_FALSE(isMarked());
}

// Chooses a row further down the list, which the panel would cover if the list didn't make room
// for it.
TEST(UnitsScreensTest, ThePanelForTrainingDoesntCoverTheChosenTroops) {
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) { data.TroopsData->Troops->AddTroops(*New<Troops>(1, 123'400)); });
    player.Enter();
    AppViewModel::Forms()->Open(FormType::UnitShopForm);
    // The 123,400 troops added above are shortened to thousands, with the rest cut off.
    player.Await("Infantry/Content/Troops/0/Card/Ready/Count", "×123K");
    const std::string row = "Infantry/Content/Troops/3";
    player.Tap(row + "/Card/Choice/Choose");
    player.Await("UnitShopForm/Buying/Training/Buttons/Train");
    // Gives the panel and the list time to settle, as positions measured too early would say
    // nothing about the final layout.
    ScreenPlayer::PlayFrames(20);
    player.TakePicture("UnitShopChosen");
    const auto cornersOf = [](std::string_view node) {
        return RectTransform::Of(SceneNode::Find(node).Get())->WorldCorners();
    };
    // Corner 0 gives the lower edge of the row and corner 1 the upper edge of the panel, with y
    // growing upwards. Touching edges are allowed.
    EXPECT_GE(cornersOf(row)[0].y, cornersOf("UnitShopForm/Buying")[1].y);
}

// Follows a purchase from typing the number to the notification. It covers both buttons, BuyNow
// and Train, and the warning about upkeep, which is refused the first time and accepted later if
// it comes again.
TEST(UnitsScreensTest, ThePlayerTrainsTroops) {
    ScreenPlayer player;
    player.Enter();
    player.Tap("Buttons/Troops");
    player.Tap("CommandCenter/Pages/Home/Footer/Train");
    player.Await("Infantry/Content/Troops/0/Card/Head/Name");
    player.TakePicture("UnitShop");
    player.Tap("Infantry/Content/Troops/0/Card/Info");
    player.Await("UnitInfoForm/Window/Footer/Buying/Training/Buttons/Train");
    player.TakePicture("UnitInfo");
    player.Tap("UnitInfoForm/Header/Back");
    player.Tap("Infantry/Content/Troops/0/Card/Head/Name");
    player.Await("UnitShopForm/Buying/Training/Buttons/Train");
    // The number in the field is used, even if the field was empty in between.
    const std::string number = "UnitShopForm/Buying/Training/Quantity/Number";
    player.Tap(number);
    // The size includes the line break that Read adds, so there is one press more than there are
    // digits. The extra press meets an empty field and changes nothing.
    for (size_t digits = player.Read(number).size(); digits > 0; --digits) {
        // A frame after each key lets the field handle one press before the next arrives.
        Input::ReportKey(InputKey::Backspace);
        Engine::Frame();
    }
    for (const char* key : {"-", "1", "0"}) {
        Input::ReportText(key);
        Engine::Frame();
    }
    // The minus was typed first but must not appear, as the field takes digits only.
    EXPECT_EQ(player.Read(number), "10\n");
    // The number stays after a purchase, so the next tap buys the same number.
    const auto count = [] { return AppModel::ReadUser().Troops().Get()->Get(1); };
    // Taken before the purchase, since the display is awaited in steps from here: with 100 troops,
    // these would be ×103, ×107 and ×110. The number must be small enough to be shown in full and
    // not shortened to thousands.
    const auto before = count();
    player.Tap("UnitShopForm/Buying/Training/Buttons/BuyNow");
    // The number of troops at the base counts up to the new one.
    for (const int bought : {3, 7, 10})
        player.Await("Infantry/Content/Troops/0/Card/Ready/Count", "×" + std::to_string(before + bought));
    // The counter on the card is only a display, so the model is checked as well.
    EXPECT_EQ(count(), before + 10);
    EXPECT_EQ(player.Read(number), "10\n");
    player.Tap("UnitShopForm/Buying/Training/Quantity/Slider");  // half of the number that the player can pay for
    player.TakePicture("UnitShopSelected");
    // The game warns if the income is too low for the upkeep of the troops.
    Prepare(player, [](UserGameData& data) { data.TroopsData->Troops->AddTroops(*New<Troops>(1, 20'000)); });
    // The extra troops were added while the game was running. The tap has to wait until the model
    // itself finds one more trooper unsafe, or no warning would come.
    player.Await([] { return !AppModel::ReadUser().Troops().IsOperationSafe(1, 1); });
    player.Tap("UnitShopForm/Buying/Training/Buttons/BuyNow");
    player.Await("AlertPopup/Box/Answers/First");
    EXPECT_TRUE(player.Tells("AlertPopup",
                             "You don't earn enough credits for the upkeep of these troops. You'll run out of credits. "
                             "Build or upgrade Housing Estates to earn more. Train them anyway?"));
    // Going back answers the warning with no, so nothing is bought and the form is still there for
    // the next order.
    player.PressBack();
    player.AwaitGone("AlertPopup");
    player.Tap("UnitShopForm/Buying/Training/Buttons/Train");
    // The condition also acts: it accepts the warning if one is open, and otherwise just looks for
    // the bar of the queue. So the test passes with or without a warning.
    player.Await([&] {
        // When the income is known, the game may warn that it is too low.
        if (player.Shows("AlertPopup/Box/Answers/First")) player.Tap("AlertPopup/Box/Answers/First");
        return player.Shows("Pages/Queue/Content/Queues/1/First/Bar");
    });
    player.TakePicture("UnitShopQueue");
    // The player finishes all of them early, and sees a notification after leaving the page.
    BoostsHelper::OpenBoostForm(BoostState::ForTroopsQueue(0));
    player.Tap("TroopsQueueBoostForm/Window/Footer/Now");
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
    player.AwaitGone("TroopsQueueBoostForm");
    // The queue page is still open here. The frames give the notification a chance to appear too
    // early, which the next line rules out.
    ScreenPlayer::PlayFrames(60);
    EXPECT_FALSE(player.Shows("TopNotificationPopup"));
    AppViewModel::Forms()->Close();
    player.Await([&] {
        // The troops may also complete a task. The notification waits until its popup is closed.
        const char* ok = "PeriodicQuestCompletePopup/Box/Answers/Ok";
        if (player.Shows(ok)) player.Tap(ok);
        return player.Shows("TopNotificationPopup/Banner/Line/Text", "All troops have been trained");
    });
}

// Row 0 is selected, and the quest moves from row 2 to row 1. Afterwards both rows must have the
// same button colour, so belonging to a quest no longer makes a row stand out like the selected
// one.
TEST(UnitsScreensTest, OnlyTheSelectedTroopsHaveAMainActionWhenAQuestChanges) {
    ScreenPlayer player;
    player.Enter();
    AppViewModel::Forms()->Open(FormType::UnitShopForm);
    const std::string rows = "Infantry/Content/Troops/";
    player.Await(rows + "2/Card/ForQuest");
    player.Tap(rows + "0/Card/Choice/Choose");
    player.Await("UnitShopForm/Buying/Training/Buttons/Train");
    {
        // The guard ends with this block, before the wait for the new mark.
        const auto user = AppModel::EditUser();
        for (const auto& quest : user.Quests().OpenedStates())
            if (const auto troops = quest->Find(&QuestCompletion::ByTroops))
                troops->TroopsTypeId = TroopsTypeId::InfantryUnit2;
        // The quest was changed by writing to its field, which tells nobody. The event makes the
        // open shop update its rows.
        user.Quests().StatesChanged.Enqueue();
    }
    player.Await(rows + "1/Card/ForQuest");
    const auto colorOf = [&](const char* row) {
        return SceneNode::Find(rows + row + "/Card/Choice/Choose")->Get<Image>()->Color();
    };
    EXPECT_EQ(colorOf("1"), colorOf("2"));
}

// Puts an offer for one kind of troops into the configuration and opens the info form with the
// black market as the source, which gives it a footer of its own.
TEST(UnitsScreensTest, ThePlayerSeesWhatTroopsCostOnTheBlackMarket) {
    ScreenPlayer player;
    player.Enter();
    // The current configuration may be in use elsewhere, so a copy is changed and then put in its
    // place. The market data gets its own copy for the same reason.
    const auto configuration = Clone(StaticData::Current());
    const auto market = Clone(configuration->BlackMarketData);
    market->TroopsTypes = FromNames<List<Ref<const BlackMarketTroopsType>>>(
        R"([{"TroopsTypeId":1,"MinCount":5,"MaxCount":50,"Price":{"GoldMoney":2}}])");
    configuration->BlackMarketData = market;
    StaticData::SetCurrent(configuration, {});
    // Looked up after the switch, so that the type comes from the new configuration.
    const auto trooper = StaticData::GetObjectType(1);
    AppViewModel::Forms()->Open(New<UnitInfoState>(trooper, UnitSource::BlackMarket, TroopsOwnerType::Own));
    player.Await("UnitInfoForm/Window/Footer/BlackMarket/Purchase/Buttons/Buy");
    player.TakePicture("UnitBlackMarket");
}

// Opens the same form for the same troops twice, and only the owner differs. The explanation and
// the question marks must both appear for foreign troops and both be absent for the player's own.
TEST(UnitsScreensTest, UnknownBonusesOfForeignTroopsAreExplained) {
    ScreenPlayer player;
    player.Enter();
    const std::string explanation = "UnitInfoForm/Window/Content/UnknownBonuses";
    for (const auto owner : {TroopsOwnerType::Foreign, TroopsOwnerType::Own}) {
        AppViewModel::Forms()->Open(
            New<UnitInfoState>(StaticData::GetObjectType(1), UnitSource::NonBuyingSource, owner));
        // Waits for the parameters first, because the check that something is missing would pass
        // trivially on an empty form.
        player.Await("UnitInfoForm/Window/Content/Parameters/0/Title");
        const bool isForeign = owner == TroopsOwnerType::Foreign;
        if (isForeign) player.TakePicture("UnitForeign");
        EXPECT_EQ(player.Tells("UnitInfoForm", "??"), isForeign);
        EXPECT_EQ(player.Shows(explanation), isForeign);
        AppViewModel::Forms()->Close();
        // The form of the first round must be gone, or the second round could still read its
        // question marks.
        player.AwaitGone("UnitInfoForm");
    }
}

}
}
