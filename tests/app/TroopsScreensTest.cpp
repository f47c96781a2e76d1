/*
 * Plays the screens for troops, raids, mines, caravans and joint attacks through a simulated
 * player and checks what they show. A test may first change the starting data with `Prepare`,
 * which has to happen before `Enter`, or give the server commands with `Post`. It then opens a
 * screen through `AppViewModel` and taps nodes by their paths. Answers and marches take time, so
 * the tests wait for a node, a text or a condition before they go on. Changes made through
 * `AppModel::EditUser` go straight into the client's model. The player is user 1001, and user 1002
 * is an ally.
 */
#include <gtest/gtest.h>

#include "app/Marches.h"
#include "app/PreparedPlayer.h"
#include "app/ScreenPlayer.h"
#include "base/Clone.h"
#include "core/AppModel.h"
#include "json/JsonMain.h"
#include "model/alliance/AllianceHelpData.h"
#include "model/alliance/AllianceHelpWrapper.h"
#include "model/alliance/AllianceLoader.h"
#include "model/alliance/AllianceTypes.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/CooperativeAttack.h"
#include "model/alliance/CooperativeAttackWrapper.h"
#include "model/army/TroopsPayload.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitMoveCommands.h"
#include "model/army/UnitStates.h"
#include "model/army/UnitWrapper.h"
#include "model/army/UserTroopsData.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/EffectData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/GeneralIds.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/heroes/UserGeneralsData.h"
#include "model/map/GetNotesCmd.h"
#include "model/map/Location.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/LocationWrapper.h"
#include "model/map/RaidLocation.h"
#include "model/map/RaidWrapper.h"
#include "model/map/TradingPayload.h"
#include "model/map/UserNoteManager.h"
#include "model/map/UserWorldData.h"
#include "model/market/BlackMarketCommands.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/UserBlackMarketData.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/User.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserReadGuard.h"
#include "model/player/UserResourceFlow.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/settings/MapSettings.h"
#include "screens/alliance/SendResourcesHelper.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/Embassy.h"
#include "screens/forms/MapStates.h"
#include "screens/forms/TroopsStates.h"
#include "screens/mail/MailHelper.h"
#include "screens/purchase/ItemPurchase.h"
#include "screens/troops/TroopsSendingHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "support/FromNames.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {
namespace {

// Follows one robbery from the command center to the list of marches and back. The steps build on
// each other: the number read before the tooltip opens is only worth comparing because all troops
// have been selected by then.
TEST(TroopsScreensTest, ThePlayerSendsTroopsAndFollowsThem) {
    ScreenPlayer player;
    player.Enter();
    AppViewModel::Forms()->Open(New<CommandCenterState>(CommandCenterTab::TroopsInSector));
    player.Await("CommandCenter/Pages/Home/Content/Rows/0");
    player.TakePicture("CommandCenterHome");

    const auto raid = TroopsFilterSettings::ThisUserOnSectorOrLocation(1002, {}, TroopsOrderId::Robbery);
    AppViewModel::Forms()->Open(FormType::TroopsSendingForm,
                                New<TroopsSendingState>(raid, TroopsFilterCategories::ThisUserAll));
    player.Await("TroopsSendingForm/Window/Content/Sector/0/Card");
    const auto getRowHeight = [] {
        return RectTransform::Of(SceneNode::Find("TroopsSendingForm/Window/Content/Sector/0/Card").Get())->Height();
    };
    const float heightBefore = getRowHeight();
    player.Tap("TroopsSendingForm/Window/Content/Selection/All");
    // Gives the layout a few frames to react to the selection. Measured at once, a row that is
    // about to move would still have its old height.
    ScreenPlayer::PlayFrames(3);
    EXPECT_EQ(getRowHeight(), heightBefore) << "The rows keep their places while the player selects troops";
    // The tap that closes a tooltip doesn't move the slider under the finger.
    const std::string quantity = "Sector/0/Card/Choice/Quantity/";
    const auto selected = player.Read(quantity + "Number");
    player.Tap("TroopsSendingForm/Window/Content/Selection/Explanation/Help");
    player.Await("ItemDescriptionPopup");
    // Taps a point on the screen instead of the slider itself, because the tooltip is in front.
    // Its disappearance shows that the tap arrived, and the unchanged number shows that the slider
    // didn't get it.
    ScreenPlayer::TapAt(ScreenPlayer::PlaceOf(quantity + "Slider"));
    player.AwaitGone("ItemDescriptionPopup");
    EXPECT_EQ(player.Read(quantity + "Number"), selected);
    player.Tap("TroopsSendingForm/Window/Content/Options/General/Nobody/Choose");
    player.Tap("SendGeneralSelectForm/Window/Content/Generals/0");
    player.TakePicture("TroopsSendingGeneral");
    player.Tap("SendGeneralSelectForm/Window/Footer/Select");
    player.Await("TroopsSendingForm/Window/Content/Options/General/Chosen/Remove");
    player.TakePicture("TroopsSending");
    player.Tap("TroopsSendingForm/Window/Footer/Order/Send");
    player.Await("CommandCenter/Pages/Marches/Content/List/0");
    player.TakePicture("CommandCenterMarches");
    // The back key returns to the list, not to the screen for sending troops.
    ScreenPlayer::PressBack();
    player.Await("CommandCenter/Pages/Home/Content/Rows/0");

    AppViewModel::Forms()->Open(New<CommandCenterState>(CommandCenterTab::TroopsInSector));
    player.Tap("CommandCenter/Pages/Home/Content/Rows/0/Card");
    player.Await("TroopsInfo");
    player.TakePicture("TroopsInfo");
}

// Checks that the chosen resource survives a refresh of the troops. The player first gets an
// active effect for choosing a resource, and the choice is read back from the units once the march
// is listed.
TEST(TroopsScreensTest, ARobberTakesWhatHeHasChosenWhoeverElseIsOnHisWay) {
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) {
        const auto effect = New<EffectItem>();
        effect->OwnerUserId = effect->TargetUserId = 1001;
        effect->TypeId = EffectTypeId::PriotirisedRobberyResource;
        effect->ActiveState = New<EffectItemState>();
        effect->ActiveState->Id = 1;
        effect->ActiveState->Power = 1;
        effect->ActiveState->Until = data.NormalizationTime.AddHours(5);
        if (!data.EffectData) data.EffectData = New<EffectData>();
        if (!data.EffectData->EffectItems) data.EffectData->EffectItems = List<Ref<EffectItem>>::New();
        data.EffectData->EffectItems.Add(effect);
    });
    player.Enter();
    const auto raid = TroopsFilterSettings::ThisUserOnSectorOrLocation(1002, {}, TroopsOrderId::Robbery);
    AppViewModel::Forms()->Open(FormType::TroopsSendingForm,
                                New<TroopsSendingState>(raid, TroopsFilterCategories::ThisUserAll));
    player.Tap("TroopsSendingForm/Window/Content/Priority/Titanite");
    // Announces a change of the troops between the choice and the sending. If the screen reacted
    // to this event by forgetting the choice, the last check would fail.
    AppModel::ReadUser().Troops().OnTroopsChanged.Enqueue();
    player.Tap("TroopsSendingForm/Window/Content/Selection/All");
    player.Tap("TroopsSendingForm/Window/Footer/Order/Send");
    player.Await("CommandCenter/Pages/Marches/Content/List/0");
    EXPECT_EQ(AppModel::ReadUser().Units().PrioritizedResourceTypeId(), ResourceTypeId::Titanite);
}

// Uses an army that gives the footer a long text to fit in. The 23,400 troops are added to those
// the player already has, so the expected values depend on the starting army as well: 23,520 is
// 120 more than the added troops, and the upkeep of 23,599 is 199 more.
TEST(TroopsScreensTest, TheWarningAboutTheUpkeepHasRoomBesideTheOtherNumbers) {
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) { data.TroopsData->Troops->AddTroops(*New<Troops>(1, 23'400)); });
    player.Enter();
    const auto raid = TroopsFilterSettings::ThisUserOnSectorOrLocation(1002, {}, TroopsOrderId::Robbery);
    AppViewModel::Forms()->Open(FormType::TroopsSendingForm,
                                New<TroopsSendingState>(raid, TroopsFilterCategories::ThisUserAll));
    player.Tap("TroopsSendingForm/Window/Content/Selection/All");
    player.Await("TroopsSendingForm/Window/Footer/Order/Way/Upkeep/Value", "23,599/6,000, over the limit");
    EXPECT_TRUE(player.Tells("TroopsSendingForm/Window/Content", "23,520"));
    player.TakePicture("TroopsSendingOverLimit");
}

TEST(TroopsScreensTest, ARobberHearsBeforeHeLeavesWhichStoresAreFull) {
    ScreenPlayer player({"-resources_incoming_limit_disabled"});
    // The stock is raised on the server before `Enter`, so the client starts with it. Only
    // Titanite is given, and only Titanite may be named in the warning. No troops are sent,
    // because the warning has to be there while the player still chooses.
    player.server.Post("give", R"({"Titanite": 900000})");
    player.Enter();
    const auto raid = TroopsFilterSettings::ThisUserOnSectorOrLocation(1003, {}, TroopsOrderId::Robbery);
    AppViewModel::Forms()->Open(FormType::TroopsSendingForm,
                                New<TroopsSendingState>(raid, TroopsFilterCategories::ThisUserAll));
    player.Await("TroopsSendingForm/Window/Footer/Order/Stores/Full",
                 "Storage full: Titanite. Make room for your loot.");
}

/// Adds a unit that reaches its target in seven minutes.
static void AddMarch(const Ref<Unit>& unit) {
    // The unit goes straight into the client's model, without a command to the server. Its seven
    // minutes are counted from the user's normalized time, the same time that `TurnBack` uses.
    auto user = AppModel::EditUser();
    unit->MoveForward(user.Normalization().Time(), TimeSpan::FromMinutes(7));
    user.Units().Add(unit);
}

/// Lets the unit of this player return home.
static void TurnBack(int64_t ownerId) {
    auto user = AppModel::EditUser();
    // Takes the first unit of this owner, so a test must have added one before. The unit is
    // changed in place, hence the event at the end: it announces that the state of this unit is a
    // different one now.
    const auto unit = user.Units().Get().FirstOrDefault(UnitIs::WithOwner(ownerId));
    unit->MoveBack(user.Normalization().Time(), TimeSpan::FromMinutes(7));
    user.Units().OnUnitStateChanged.Enqueue(unit);
}

// Follows one hostile march through the texts it causes: its owner gets a name, a shield replaces
// the warning, and the way home ends the threat. Each check for an absent warning comes after a
// wait for the new text, because before that the old text could still be on the screen.
TEST(TroopsScreensTest, WhoComesToRobIsNamedOnceHeIsKnown) {
    constexpr int64_t Stranger = 1010;
    ScreenPlayer player;
    player.Enter();
    AppViewModel::Forms()->Open(New<CommandCenterState>(CommandCenterTab::MovingUnits));
    // Makes sure that the client has no note about this user, whatever it loaded while entering.
    // Otherwise the name might already be known, and the command below would have nothing to
    // fetch.
    AppModel::UserNotes().Remove(Stranger);
    AddMarch(FromNames<Unit>(R"({"OwnerUserId":1010,"TargetUserId":1001,"TroopsPayload":{"Order":2}})"));
    player.Await("CommandCenter/Pages/Marches/Content/List/0");
    GetNotesCmd::ForUnknown(AppModel::ReadUser())->Execute();  // The client sends this command after each answer.
    const auto tells = [](const char* text) { return ScreenPlayer::Tells("CommandCenter/Pages/Marches", text); };
    player.Await([&] { return tells("Colonel Haddad is coming to plunder your base"); });
    EXPECT_TRUE(tells("Enemies are coming to plunder your base!"));
    player.TapCaption("forms-commandCenter-movingUnits-shield");
    player.Tap("BuyAndUseItemPopup/Box/Items/0/Buy");
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
    player.Await([&] { return tells("Your shield will block this attack."); });
    EXPECT_FALSE(tells("Enemies are coming to plunder your base!"));
    TurnBack(Stranger);
    player.Await([&] { return tells("Returning to Colonel Haddad"); });
    EXPECT_FALSE(tells("Enemies are coming to plunder your base!"));
}

TEST(TroopsScreensTest, AMarchToAnEmptyOutpostSlotDoesntNameTheAttackerAsItsTarget) {
    ScreenPlayer player;
    player.Enter();
    // The player has no outpost in slot 99.
    AddMarch(FromNames<Unit>(
        R"({"OwnerUserId":1003,"TargetUserId":1001,"TargetExternalSlotId":99,"TroopsPayload":{"Order":1}})"));
    AppViewModel::Forms()->Open(New<CommandCenterState>(CommandCenterTab::MovingUnits));
    const auto tells = [](const char* text) { return ScreenPlayer::Tells("CommandCenter/Pages/Marches", text); };
    player.Await("CommandCenter/Pages/Marches/Content/List/0");
    player.Await([&] { return tells("Enemy attack on your outpost"); });
    TurnBack(1003);
    player.Await([&] { return tells("Troops leaving your outpost"); });
}

/// Gives the player's first general this type.
static void HaveGeneral(ScreenPlayer& player, GeneralTypeId type) {
    // Changes only the general at index 0, so the tests that use this look for the first general
    // in the list. It works on the starting data and must therefore be called before `Enter`.
    Prepare(player, [type](UserGameData& data) { data.GeneralsData->GeneralCollection[0]->TypeId = type; });
}

/// Opens the screen that sends troops to a raid location.
static void OpenRaid(ScreenPlayer& player, TroopsOrderId order) {
    // Location 3 is also the one whose strength some tests change with `Raids().Get(3)`. Waiting
    // for the first row of troops lets callers tap at once, but it means that this helper only
    // suits an army that has something to send.
    AppViewModel::Forms()->Open(FormType::TroopsSendingForm,
                                New<TroopsSendingState>(TroopsFilterSettings::OnRaidLocation(3, order),
                                                        TroopsFilterCategories::ThisUserAll));
    player.Await("TroopsSendingForm/Window/Content/Sector/0");
}

// Checks three cases in turn: scouts go without a general, a robbery offers the generals who may
// go, and without a fitting general the game says which speciality is needed. The form of the
// first case is gone before the next one opens, so the checks can't meet leftovers of it.
TEST(TroopsScreensTest, GeneralsAreOfferedOnlyWhereSomeMayGo) {
    ScreenPlayer player;
    HaveGeneral(player, GeneralTypeId::RaidLocationAttack);
    // Another general is on the way to a monster with the same id as the raid location.
    Prepare(player, [](UserGameData& data) {
        // The ids are equal but the kinds of target differ: 3 is a monster here and a raid
        // location in `OpenRaid`. If the screen compared ids alone, it would take general 2 for
        // one that is already on the way to the raid. The march lasts five hours, so it is still
        // under way when the forms open.
        const auto unit = New<Unit>();
        unit->UnitId = -1000;
        unit->OwnerUserId = 1001;
        unit->TargetUserId = 3;
        unit->TargetTypeId = MapObjectTypeId::GeneralMonster;
        unit->StateMovingForward = New<UnitStateMoving>();
        unit->StateMovingForward->DepartureTime = data.NormalizationTime;
        unit->StateMovingForward->ArrivalTime = data.NormalizationTime + TimeSpan::FromHours(5);
        unit->TroopsPayload = New<TroopsPayload>();
        unit->TroopsPayload->Order = TroopsOrderId::GeneralMonsterAttack;
        unit->TroopsPayload->GeneralsSquad = New<GeneralsSquad>(List<int64_t>{2});
        data.WorldData->Units.Add(unit);
    });
    player.Enter();
    OpenRaid(player, TroopsOrderId::Intelligence);
    EXPECT_FALSE(ScreenPlayer::Shows("TroopsSendingForm/Window/Content/Options/General"));
    ScreenPlayer::PressBack();
    player.AwaitGone("TroopsSendingForm");
    OpenRaid(player, TroopsOrderId::Robbery);
    player.Tap("TroopsSendingForm/Window/Content/Options/General/Nobody/Choose");
    player.Await("SendGeneralSelectForm/Window/Content/Generals/0");
    // A player without such a general learns which one they need.
    AppModel::EditUser().RawGameData()->GeneralsData->GeneralCollection[0]->TypeId =
        GeneralTypeId::SectorAttackGeneral1;
    OpenRaid(player, TroopsOrderId::Robbery);
    player.Tap("TroopsSendingForm/Window/Content/Options/General/Nobody/Choose");
    player.Await("AlertPopup/Box/Answers/First");
    EXPECT_TRUE(player.Tells("AlertPopup",
                             "You need a general with this speciality: Raids. "
                             "Scrolls recruit generals with a random speciality."));
    player.TakePicture("GeneralNeeded");
}

/// Opens the screen that sends troops to a raid location, and selects all troops.
static void OpenRaidWithAllTroops(ScreenPlayer& player, TroopsOrderId order = TroopsOrderId::Robbery) {
    OpenRaid(player, order);
    // The button reads "None" as soon as everything is selected, and another tap would then clear
    // the selection. The loop therefore looks at the caption before it taps: a selection that is
    // already complete needs no tap at all.
    const std::string all = "TroopsSendingForm/Window/Content/Selection/All";
    while (!player.Tells(all, "None")) player.Tap(all);
}

// Compares the two things the target panel can talk about: a forecast for the selected troops, or
// an outlook for the whole army when nothing is selected. The loop does this for robbery and for
// reinforcement, while scouting is checked apart and only gets the outlook.
TEST(TroopsScreensTest, TheForecastIsAboutTheSelectedTroops) {
    ScreenPlayer player;
    player.Enter();
    const std::string content = "TroopsSendingForm/Window/Content/";
    for (const auto order : {TroopsOrderId::Robbery, TroopsOrderId::Reinforcement}) {
        OpenRaidWithAllTroops(player, order);
        player.Await([&] { return player.Tells(content + "Target", "Light losses expected"); });
        // Unselect all troops, and then select one.
        player.Tap(content + "Selection/All");
        player.Await([&] { return player.Tells(content + "Target", "Your whole army: few losses"); });
        // One tap on "More" selects a single trooper, which is enough to turn the outlook into a
        // forecast. The enemy that means light losses for all troops is too strong for this one,
        // so the text must depend on the selection.
        player.Tap(content + "Sector/0/Card/Choice/Quantity/More");
        player.Await([&] { return player.Tells(content + "Target", "Enemies too strong for these troops"); });
        player.TakePicture("SmallArmy");
        ScreenPlayer::PressBack();
        player.AwaitGone("TroopsSendingForm");
    }
    // Scouts don't fight, so there is no forecast for them.
    OpenRaid(player, TroopsOrderId::Intelligence);
    player.Await([&] { return player.Tells(content + "Target", "Your whole army: few losses"); });
}

TEST(TroopsScreensTest, ThePlayerWithoutScoutsCanTrainSome) {
    ScreenPlayer player;
    // Replaces the whole army by 20 troops of one type, which leaves no scouts. `OpenRaid` can't
    // be used after this, as it waits for a row of troops. The form is opened directly instead,
    // and the test waits for the button that leads to the shop.
    Prepare(player, [](UserGameData& data) { data.TroopsData->Troops = New<Troops>(1, 20); });
    player.Enter();
    AppViewModel::Forms()->Open(
        FormType::TroopsSendingForm,
        New<TroopsSendingState>(TroopsFilterSettings::OnRaidLocation(3, TroopsOrderId::Intelligence),
                                TroopsFilterCategories::ThisUserAll));
    player.Await("TroopsSendingForm/Window/Content/Empty/Way");
    player.TakePicture("NoScouts");
    player.Tap("TroopsSendingForm/Window/Content/Empty/Way");
    player.Await("UnitShopForm/Pages/Infantry");
}

// Tries four strengths of the enemy, first with all troops at home and then with a part of them
// away. The forecast, the outlook on the form and the outlook in the map's menu must agree for
// each combination. Each half needs a player of its own, since `Prepare` works on the data before
// the client enters.
TEST(TroopsScreensTest, ForecastsFitTheComparisonWithTheWholeArmy) {
    // The two lists run in parallel from the mildest result to the worst, and `expected - 1` is
    // the index in both.
    static constexpr const char* Forecasts[] = {"Light losses expected", "Moderate losses expected",
                                                "Heavy losses expected", "Enemies too strong for these troops"};
    static constexpr const char* Losses[] = {"few losses", "moderate losses", "heavy losses", "too weak"};
    const std::string target = "TroopsSendingForm/Window/Content/Target", menu = "GlobalMapRaidLocationMenuPopup";
    // With troops elsewhere, the player can only send 60% of the army.
    for (const bool areAllAtHome : {true, false}) {
        ScreenPlayer player;
        Prepare(player, [&](UserGameData& data) {
            if (!areAllAtHome)
                data.WorldData->Units.Add(FromNames<Unit>(
                    R"({"UnitId":900,"OwnerUserId":1001,"TargetUserId":-2003,"StateInTargetSector":{},
                        "TroopsPayload":{"Order":3,"Troops":{"CountByType":{"1":80,"3":27,"5":8}}}})"));
        });
        player.Enter();
        for (const int32_t strength : {1, 2, 3, 4}) {
            AppModel::EditUser().Raids().Get(3)->Strength = strength;
            OpenRaidWithAllTroops(player);
            // A smaller army gets the next worse forecast. With strength 2 and troops away,
            // `expected` is 3, so the texts are "Heavy losses expected" and "Available troops:
            // heavy losses". Strengths 3 and 4 both give 4 then, because nothing is worse than
            // "too weak".
            const int32_t expected = areAllAtHome ? strength : std::min(strength + 1, 4);
            player.Await([&] { return player.Tells(target, Forecasts[expected - 1]); });
            // Without selected troops, the screen and the map's menu are about all troops that can be sent now.
            const std::string outlook =
                std::string(areAllAtHome ? "Your whole army: " : "Available troops: ") + Losses[expected - 1];
            // All troops are selected at this point, so a single tap clears the selection and
            // brings up the outlook.
            player.Tap("TroopsSendingForm/Window/Content/Selection/All");
            player.Await([&] { return player.Tells(target, outlook); });
            player.TakePicture("RaidOutlook");
            ScreenPlayer::PressBack();
            player.AwaitGone("TroopsSendingForm");
            const auto raid = AppModel::ReadUser().Raids().Get(3);
            AppViewModel::Popups()->Open(PopupType::GlobalMapRaidLocationMenuPopup, raid);
            player.Await([&] { return player.Tells(menu, outlook); });
            player.TakePicture("RaidMenuOutlook");
            AppViewModel::CloseAllPopups();
            player.AwaitGone(menu);
        }
    }
}

// Strength 4 is too much even for the whole army, and strength 1 means light losses. The first
// attack must bring up the question and the second must not, so the test would also notice a
// question that appears before every attack. The second answer declines, which leaves the form
// open until the back key closes it.
TEST(TroopsScreensTest, TheGameAsksBeforeAHopelessAttack) {
    ScreenPlayer player;
    player.Enter();
    const std::string send = "TroopsSendingForm/Window/Footer/Order/Send";
    AppModel::EditUser().Raids().Get(3)->Strength = 4;
    OpenRaidWithAllTroops(player);
    player.Tap(send);
    player.Await("AlertPopup");
    player.TakePicture("HopelessAttack");
    EXPECT_TRUE(player.Tells("AlertPopup", "You will probably lose all of these troops. Send them anyway?"))
        << player.Read("AlertPopup");
    player.Tap("AlertPopup/Box/Answers/Second");
    player.AwaitGone("AlertPopup");
    player.TakePicture("HopelessForecast");
    ScreenPlayer::PressBack();
    player.AwaitGone("TroopsSendingForm");
    AppModel::EditUser().Raids().Get(3)->Strength = 1;
    OpenRaidWithAllTroops(player);
    player.Tap(send);
    // Waits for the form to close first. Right after the tap, a question might not have opened
    // yet, and its absence would prove nothing.
    player.AwaitGone("TroopsSendingForm");
    EXPECT_FALSE(player.Shows("AlertPopup"));
}

// Sends a general to an ally and calls him back through the same form, with another order and
// another choice of troops. The second half needs the first: it waits until the general stands in
// the target sector, because before that there is nobody there to recall.
TEST(TroopsScreensTest, AGeneralIsCalledBackWithTheTroops) {
    constexpr int64_t Ally = 1002;
    ScreenPlayer player;
    player.Enter();
    const auto open = [&](TroopsOrderId order, TroopsFilterCategories from) {
        const auto filter = TroopsFilterSettings::ThisUserOnSectorOrLocation(Ally, {}, order);
        AppViewModel::Forms()->Open(FormType::TroopsSendingForm, New<TroopsSendingState>(filter, from));
        player.Await("TroopsSendingForm/Window/Content/Sector/0");
        player.Tap("TroopsSendingForm/Window/Content/Selection/All");
        player.Tap("TroopsSendingForm/Window/Content/Options/General/Nobody/Choose");
        player.Tap("SendGeneralSelectForm/Window/Content/Generals/0");
        // This general guards the base, so the game asks first.
        if (order == TroopsOrderId::Reinforcement) player.Tap("AlertPopup/Box/Answers/First");
        player.Tap("SendGeneralSelectForm/Window/Footer/Select");
        player.Await("TroopsSendingForm/Window/Content/Options/General/Chosen/Remove");
        player.TakePicture(order == TroopsOrderId::Return ? "RecallGeneral" : "ReinforceGeneral");
        player.Tap("TroopsSendingForm/Window/Footer/Order/Send");
    };
    open(TroopsOrderId::Reinforcement, TroopsFilterCategories::ThisUserAll);
    AwaitUnits(player, [](const auto& units) { return units.Any(UnitIs::OwnGenerals && UnitIs::InTargetSector); });
    AppViewModel::Forms()->Open(New<CommandCenterState>(CommandCenterTab::UnitsAtFront));
    player.Await("CommandCenter/Pages/Front/Content/Sectors/0/Card/Generals");
    player.TakePicture("CommandCenterFrontGeneral");
    open(TroopsOrderId::Return, TroopsFilterCategories::ThisUserInOtherSector);
    player.Await([&] { return AppModel::ReadUser().Units().Get().Any(UnitIs::OwnGenerals && UnitIs::Moving); });
}

// Lets the generals fall between the choice of one and the tap on "Send". The form must then
// refuse, drop the general and keep the troops, so that the player only has to decide about the
// general again.
TEST(TroopsScreensTest, TroopsDontLeaveWithAGeneralWhoHasFallenMeanwhile) {
    constexpr int64_t Enemy = 1003;
    ScreenPlayer player;
    player.Enter();
    const auto filter = TroopsFilterSettings::ThisUserOnSectorOrLocation(Enemy, {}, TroopsOrderId::Attack);
    AppViewModel::Forms()->Open(FormType::TroopsSendingForm,
                                New<TroopsSendingState>(filter, TroopsFilterCategories::ThisUserAll));
    player.Tap("TroopsSendingForm/Window/Content/Selection/All");
    player.Tap("TroopsSendingForm/Window/Content/Options/General/Nobody/Choose");
    player.Tap("SendGeneralSelectForm/Window/Content/Generals/0");
    player.Tap("SendGeneralSelectForm/Window/Footer/Select");
    player.Await("TroopsSendingForm/Window/Content/Options/General/Chosen/Remove");
    {
        // The edit lasts only for this block and has ended when the player taps. All generals fall
        // for an hour, so it doesn't matter which of them the first row showed.
        const auto user = AppModel::EditUser();
        for (const auto& general : user.Generals().GeneralsCollection())
            general->DeadUntil = user.Normalization().Time() + TimeSpan::FromHours(1);
    }
    player.Tap("TroopsSendingForm/Window/Footer/Order/Send");
    player.Tap("AlertPopup/Box/Answers/First");
    // The selected troops stay selected.
    player.Await("TroopsSendingForm/Window/Content/Options/General/Nobody/Choose");
    // `Read` ends the text with a line break, so an empty selection would read "0\n".
    EXPECT_NE(player.Read("TroopsSendingForm/Window/Content/Sector/0/Card/Choice/Quantity/Number"), "0\n");
}

// The guard stands at the mine from the start. The test ends when no unit is left, which means
// that the troops have come all the way home and haven't merely turned round.
TEST(TroopsScreensTest, WhoeverGuardsAnAllysMineIsCalledBack) {
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) {
        data.WorldData->Units.Add(FromNames<Unit>(
            R"({"UnitId":900,"OwnerUserId":1001,"TargetUserId":-2003,"StateInTargetSector":{},
                "TroopsPayload":{"Order":5,"Troops":{"CountByType":{"1":20}}}})"));
    });
    player.Enter();
    AppViewModel::Forms()->Open(New<CommandCenterState>(CommandCenterTab::UnitsAtFront));
    player.Await("CommandCenter/Pages/Front/Content/Sectors/0/Card");
    player.TakePicture("CommandCenterFront");
    player.Tap("CommandCenter/Pages/Front/Content/Sectors/0/Card/Buttons/Recall");
    player.Await("TroopsSendingForm/Window/Content/Sector/0");
    player.Tap("TroopsSendingForm/Window/Content/Selection/All");
    player.TakePicture("TroopsAtAMine");
    player.Tap("TroopsSendingForm/Window/Footer/Order/Send");
    AwaitUnits(player, [](const auto& units) { return units.IsNullOrEmpty(); });
}

// Occupies a mine through the radar and gives it up again through the command center. `AwaitUnits`
// separates the stages: the command center can't offer to call troops home from the mine before
// they stand in it, and the end is only reached when no unit is left.
TEST(TroopsScreensTest, WhoeverHoldsAMineIsCalledBack) {
    ScreenPlayer player;
    player.Enter();
    AppViewModel::Forms()->Open(FormType::RadarForm);
    player.Tap("RadarForm/Tabs/Mines");
    player.Tap("RadarForm/Pages/Mines/Content/Mines/List/0/Place/Buttons/Occupy");
    player.Await("TroopsSendingForm/Window/Content/Sector/0");
    player.Await("TroopsSendingForm/Window/Content/Settlement");
    player.TakePicture("TroopsSendingMine");
    player.Tap("TroopsSendingForm/Window/Content/Selection/All");
    player.Tap("TroopsSendingForm/Window/Footer/Order/Send");
    AwaitUnits(player, [](const auto& units) { return units.Any(UnitIs::InLocation()); });
    // The client doesn't know the type of the mine yet.
    AppViewModel::Forms()->Open(New<CommandCenterState>(CommandCenterTab::Settlements));
    player.Await("CommandCenter/Pages/Mines/Content/Usual/List/0/Own/Buttons/Home");
    player.Tap("CommandCenter/Tabs/Front");
    const std::string home = "CommandCenter/Pages/Front/Content/Mines/0/Own/Buttons/Home";
    player.Await(home);
    player.TakePicture("CommandCenterMineHeld");
    player.Tap(home);
    player.TapCaption("global-app_yes");
    player.Await("TroopsSendingForm/Window/Content/Sector/0");
    player.Tap("TroopsSendingForm/Window/Content/Selection/All");
    player.Tap("TroopsSendingForm/Window/Footer/Order/Send");
    AwaitUnits(player, [](const auto& units) { return units.IsNullOrEmpty(); });
}

TEST(TroopsScreensTest, ThePlayerSeesWhatHisRadarHasFound) {
    ScreenPlayer player;
    player.Enter();
    AppViewModel::Forms()->Open(FormType::RaidLocationsForm);
    player.Await("RaidLocationsForm/Window/Content/Raids/List/0");
    player.TakePicture("RaidLocations");
    player.Tap("RaidLocationsForm/Window/Content/Raids/List/0/Place/Buttons/Attack");
    player.Await("TroopsSendingForm/Window/Content/Sector/0");
    EXPECT_TRUE(player.Tells("TroopsSendingForm/Window/Content", "Your whole army: few losses"));
    player.TakePicture("TroopsSendingRaid");
    ScreenPlayer::PressBack();
    player.Tap("RaidLocationsForm/Window/Content/Others/Story");
    player.Await("RadarForm/Pages/Story/Content/Steps/0");
    player.Tap("RadarForm/Tabs/Raids");
    player.Await("RadarForm/Pages/Raids/Content/Raids/List/0");
    player.Tap("RadarForm/Tabs/Mines");
    player.Await("RadarForm/Pages/Mines/Content/Mines/List/0");
    player.TakePicture("Radar");
    const std::string held = "RadarForm/Pages/Mines/Content/Mines/List/1/Place/Buttons/";
    EXPECT_TRUE(player.Shows((held + "Attack").c_str()));
    // Changes a copy and hands it to `Update`, so the stored note isn't altered behind the
    // client's back. The new occupant 1002 is an ally, and so "Attack" must give way to "Help" in
    // this row.
    const auto taken = Clone(AppModel::LocationNotes()[2003]);
    taken->OccupantUserId = 1002;
    AppModel::LocationNotes().Update(taken);
    player.Await(held + "Help");
    EXPECT_FALSE(player.Shows((held + "Attack").c_str()));
    player.TakePicture("RadarAlly");
    player.Tap("RadarForm/Tabs/Story");
    player.Await("RadarForm/Pages/Story/Content/Steps/0");
    player.TakePicture("RadarStory");
    player.Tap("RadarForm/Pages/Story/Content/Missions/2");
    player.Await("LevelUpMissionPopup/Box/Close");
    player.TakePicture("RadarLevel");
    player.Tap("LevelUpMissionPopup/Box/Close");
    // If no quest is about raids and no reward is waiting, the popup doesn't mention a reward.
    {
        const auto user = AppModel::EditUser();
        // The state of this quest must exist here, as the result is dereferenced. The block ends
        // the edit before the popup is opened a second time, and the popup then has to be built
        // without the text about a reward.
        user.Quests().RemoveState(*user.Quests().GetStateByPrototype(1005));
    }
    player.Tap("RadarForm/Pages/Story/Content/Missions/2");
    player.Await("LevelUpMissionPopup/Box/Close");
    EXPECT_FALSE(player.Shows("LevelUpMissionPopup/Box/RewardText"));
    player.Tap("LevelUpMissionPopup/Box/Close");
    player.Tap("RadarForm/Pages/Story/Content/Steps/0");
    player.Await("SideMissionForm/Window/Content/Attacking/Card");
    player.TakePicture("SideMission");
}

// Counts the raids by the index of their rows: row 4 means at least five, and a missing row 9
// means fewer than ten. After the purchase, row 9 must exist. The march in between is removed
// again before the item is bought.
TEST(TroopsScreensTest, AnItemFindsMoreRaids) {
    ScreenPlayer player;
    player.Enter();
    const std::string raids = "RadarForm/Pages/Raids/Content/Raids/";
    AppViewModel::Forms()->Open(FormType::RadarForm);
    player.Await(raids + "List/4");
    EXPECT_FALSE(player.Shows(raids + "List/9"));
    {
        // The screen shows troops that are on the way to this location.
        auto user = AppModel::EditUser();
        const auto march = FromNames<Unit>(
            R"({"UnitId":900,"OwnerUserId":1001,"TargetUserId":3,"TargetTypeId":1,
                "TroopsPayload":{"Order":2,"Troops":{"CountByType":{"1":5}}}})");
        march->StateMovingForward = New<UnitStateMoving>();
        march->StateMovingForward->ArrivalTime = user.Normalization().Time().AddHours(1);
        user.Units().Add(march);
    }
    player.Await([&] { return player.Tells(raids + "List", "Your troops are on the march"); });
    player.TakePicture("RaidOnTheWay");
    {
        auto user = AppModel::EditUser();
        user.Units().Remove(user.Units().GetUnit(900, user.Id()));
    }
    player.Tap(raids + "Marches/More");
    player.Await("BuyAndUseItemPopup");
    player.TakePicture("MoreRaids");
    player.Tap("BuyAndUseItemPopup/Box/Items/0/Buy");
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
    player.Await(raids + "List/9");
}

// Follows a deposit from its occupation through mining and a partial recall until it is free
// again. The test moves the server's clock itself and waits for the client to show the result. The
// steps can't be reordered, as each starts from the state that the one before has left.
TEST(TroopsScreensTest, ThePlayerEmptiesADeposit) {
    ScreenPlayer player;
    player.Enter();
    // Clones the list because the object returned by `ReadUser` ends with this expression, while
    // the callers go on using the units.
    const auto units = [] { return AppModel::ReadUser().Units().Get().Clone(); };
    const auto later = [&](const char* time) { player.server.Post("clock", time); };
    AppViewModel::Forms()->Open(FormType::RadarForm);
    player.Tap("RadarForm/Tabs/Dynamic");
    player.Await("RadarForm/Pages/Dynamic/Content/Mines/List/1");
    player.TakePicture("RadarDeposits");
    player.Tap("RadarForm/Pages/Dynamic/Content/Mines/List/0/Place/Buttons/Occupy");
    player.Await("TroopsSendingForm/Window/Content/Sector/0");
    player.Tap("TroopsSendingForm/Window/Content/Selection/All");
    player.TakePicture("TroopsSendingDeposit");
    player.Tap("TroopsSendingForm/Window/Footer/Order/Send");
    player.Await([&] { return units().Any(UnitIs::Moving); });
    // Advances in small steps of 30 seconds, with 60 frames after each so that the client can take
    // in the news. One big jump could carry the deposit past the moment before mining, which the
    // picture is meant to show.
    while (!units().Any(UnitIs::InTargetSector)) {
        later(R"({"Advance": "30s"})");
        ScreenPlayer::PlayFrames(60);
    }
    AppViewModel::Forms()->Open(FormType::RadarForm);
    player.Tap("RadarForm/Tabs/Dynamic");
    player.Await("RadarForm/Pages/Dynamic/Content/Mines/List/0/Own/Start");
    player.TakePicture("DepositBeforeMining");
    // The player can occupy only one deposit. The game says so before the player selects troops.
    player.Tap("RadarForm/Pages/Dynamic/Content/Mines/List/1/Place/Buttons/Occupy");
    player.Await("AlertPopup/Box/Answers/First");
    EXPECT_TRUE(player.Tells("AlertPopup",
                             "You can't occupy any more deposits. "
                             "Recall your troops from another deposit first."));
    EXPECT_FALSE(player.Shows("TroopsSendingForm"));
    player.TakePicture("SecondDeposit");
    player.Tap("AlertPopup/Box/Answers/First");
    later(R"({"Advance": "10m"})");
    player.Await("RadarForm/Pages/Dynamic/Content/Mines/List/0/Own/Gathered");
    player.TakePicture("DepositHeld");
    // Some of the troops return home with the resources they have collected.
    player.Tap("RadarForm/Pages/Dynamic/Content/Mines/List/0/Own/Buttons/Troops");
    player.Tap("TroopsInfo/Window/Footer/RecallSome");
    player.Tap("TroopsSendingForm/Window/Content/Selection/All");
    // Takes one trooper off the full selection, so that one stays at the deposit. This is why a
    // unit on its way back and a unit in the target sector must both exist afterwards.
    player.Tap("TroopsSendingForm/Window/Content/Sector/0/Card/Choice/Quantity/Less");
    player.TakePicture("DepositLeft");
    player.Tap("TroopsSendingForm/Window/Footer/Order/Send");
    player.Await([&] { return units().Any(UnitIs::MovingBack); });
    EXPECT_TRUE(units().Any(UnitIs::InTargetSector));
    // The recalled troops have taken their share with them, so the remaining trooper can collect more. No open screen
    // loads the deposit, so the server must have told the client about this change.
    player.Await([] {
        // As long as the collected amount fills the capacity, the remaining trooper has no room
        // for more. The strict `<` is therefore the sign that the client knows about the share
        // that was taken away.
        const auto user = AppModel::ReadUser();
        const auto& deposit = *user.Locations().CachedLocations.First();
        return user.Locations().GetDynamicMineCollectedResources(deposit) <
               user.Locations().GetDynamicMineMaxCollectedCapacity(deposit);
    });
    AppViewModel::Forms()->Open(FormType::RadarForm);
    player.Tap("RadarForm/Tabs/Dynamic");
    // No recall is tapped for the last trooper. Ten hours are enough for him to finish and leave
    // by himself, after which the deposit must be listed as unoccupied.
    later(R"({"Advance": "10h"})");
    player.Await([&] { return !units().Any(UnitIs::InTargetSector); });
    player.Await([&] { return player.Tells("RadarForm/Pages/Dynamic/Content/Mines/List/0", "Unoccupied"); });
}

// Each kind of march has its own limit and its own refusal, and the game must give it before a
// form for choosing troops opens. The starting data holds 48 marches, twelve of each of four
// kinds, so no case has to wait for marches of its own to depart.
TEST(TroopsScreensTest, WhoHasAllArmiesOutIsToldBeforeHeChoosesTroops) {
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) {
        // Adds more marches of each kind than any research allows.
        for (int i = 0; i < 48; ++i) {
            const auto unit = New<Unit>();
            unit->UnitId = -1000 - i;
            unit->OwnerUserId = 1001;
            unit->TargetUserId = 1002;
            unit->StateMovingForward = New<UnitStateMoving>();
            unit->StateMovingForward->DepartureTime = data.NormalizationTime;
            unit->StateMovingForward->ArrivalTime = data.NormalizationTime + TimeSpan::FromHours(5);
            // The remainder picks the kind: 0 is a caravan, 1 a robbery of a raid location, 2
            // scouts and 3 a robbery of user 1002. For example, 5 % 4 is 1, so march 5 gets the
            // target 1 together with the type of a raid location.
            if (i % 4 == 0) {
                unit->TradingPayload = New<TradingPayload>();
                unit->TradingPayload->Resources = New<Resources>();
            } else {
                if (i % 4 == 1) {
                    unit->TargetUserId = 1;
                    unit->TargetTypeId = MapObjectTypeId::RaidLocation;
                }
                unit->TroopsPayload = New<TroopsPayload>();
                unit->TroopsPayload->Order = i % 4 == 2 ? TroopsOrderId::Intelligence : TroopsOrderId::Robbery;
                unit->TroopsPayload->Troops = New<Troops>(1, 1);
            }
            data.WorldData->Units.Add(unit);
        }
    });
    player.Enter();
    const auto send = [](TroopsFilterSettings settings) {
        TroopsSendingHelper::Open(New<TroopsSendingState>(settings, TroopsFilterCategories::ThisUserAll));
    };
    const auto to = [](int64_t target, TroopsOrderId order) {
        return TroopsFilterSettings::ThisUserOnSectorOrLocation(target, {}, order);
    };
    const auto finishResearch = [] {
        AppModel::EditUser().Technologies().Add(
            FromNames<SceneObject>(R"({"TypeId":1098,"ConstructionInfo":{"Level":3}})"));
    };
    // The last entry must stay last. It finishes a research, after which scouts meet a limit of 8
    // instead of 5, and its message no longer mentions research. If it came earlier, the other
    // case about scouts would get this message too.
    const std::vector<std::pair<std::string, Action<>>> refused{
        {"You can only have 7 armies on the march at a time. Research lets you send more.",
         [=] { send(to(1002, TroopsOrderId::Reinforcement)); }},
        {"You can only send 5 scouting parties at a time. Research lets you send more.",
         [=] { send(to(1002, TroopsOrderId::Intelligence)); }},
        {"You can only have 5 armies on raids at a time. Wait until your troops return. "
         "This limit depends on your research.",
         [=] { send(TroopsFilterSettings::OnRaidLocation(7, TroopsOrderId::Robbery)); }},
        {"All your caravans are out. Unlock more through research?",
         [] { SendResourcesHelper::CheckAndOpenSendResources(New<SendResourcesState>(1002)); }},
        {"Limit reached: 8. Wait until some of your troops reach their target.",
         [=] {
             finishResearch();
             send(to(1002, TroopsOrderId::Intelligence));
         }}};
    for (const auto& [reason, open] : refused) {
        open();
        player.Await("AlertPopup/Box/Message");
        EXPECT_TRUE(player.Tells("AlertPopup/Box/Message", reason)) << player.Read("AlertPopup/Box/Message");
        // Closes the alert without choosing an answer. Some of these alerts offer a way on, such
        // as the research for more caravans, and following it would lead away from the next case.
        AppViewModel::Alerts()->Close(PopupType::AlertPopup);
        player.AwaitGone("AlertPopup");
    }
    // The limit doesn't apply to troops that return home.
    send(to(1001, TroopsOrderId::Bunker));
    player.Await("TroopsSendingForm/Window/Footer");
}

TEST(TroopsScreensTest, ThePlayerSendsAnAllyACaravan) {
    ScreenPlayer player;
    player.Enter();
    const auto help = [&] {
        Embassy::OpenRequests(AllianceHelpRequestTypeId::Resources);
        player.Tap("Pages/Resources/Content/Requests/List/0/Buttons/Help");
    };
    const auto requests =
        AppModel::ReadUser().Alliance().Help().GetAllianceRequestsByTypeId(AllianceHelpRequestTypeId::Resources);
    // The amount is set in the client's model before the form reads it. It is small enough for one
    // caravan, which the second half needs: the game only says that everything is on its way if
    // the first caravan covers the whole request.
    requests[0]->ResourcesInfo->ResourcesRequested = Resources::FromUranium(120);
    help();
    player.Await("SendResourcesForm/Window/Content/Requested", "Not yet received: 120 Uranium");
    player.TakePicture("SendResources");
    player.Tap("SendResourcesForm/Window/Footer/Send");
    player.Await([&] { return AppModel::ReadUser().Units().Get().Any(UnitIs::TradingPayload && UnitIs::Moving); });
    player.AwaitGone("SendResourcesForm");
    player.TakePicture("CaravanLeaves");

    // The request stays open until the caravan arrives.
    help();
    player.Await("AlertPopup/Box/Message",
                 "Your caravan is already bringing everything this ally needs. Send another one anyway?");
    player.Tap("AlertPopup/Box/Answers/First");
    player.Await("SendResourcesForm");
}

// Checks the two limits for caravans apart from each other, and then a receiver for whom both
// still leave something. The figures imply five caravans a day and 100,000 resources within seven
// days.
TEST(TroopsScreensTest, ThePlayerLearnsBeforehandHowManyCaravansCanStillGoToSomebody) {
    constexpr int64_t Some = 1002, None = 1003, NoneThisWeek = 1004;
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) {
        // Builds the record of what went to one user today, where sent resources count as
        // negative. User 1003 has had all five caravans but hardly any resources, and user 1004
        // all resources but only one caravan, so each refusal has a single cause.
        const auto flow = [now = data.NormalizationTime](int64_t userId, int32_t sentToday, double resources) {
            const auto made = New<UserResourceFlow>();
            made->UserId = userId;
            made->ResourceCaravansSentToday = sentToday;
            made->GetOrAddDailyResourceFlow(now)->Resources = resources;
            return made;
        };
        data.WorldData->ResourcesFlow = {flow(Some, 3, -99'700), flow(None, 5, -5), flow(NoneThisWeek, 1, -100'000)};
    });
    player.Enter();
    const auto open = [](int64_t receiver) {
        SendResourcesHelper::CheckAndOpenSendResources(New<SendResourcesState>(receiver));
    };
    const std::vector<std::pair<int64_t, std::string>> refused{
        {None, "You can't send more caravans to this player today."},
        {NoneThisWeek, "You've reached the 7-day limit for sending resources to this player."}};
    for (const auto& [receiver, reason] : refused) {
        open(receiver);
        player.Await("AlertPopup/Box/Message");
        EXPECT_TRUE(player.Tells("AlertPopup/Box/Message", reason)) << player.Read("AlertPopup/Box/Message");
        AppViewModel::Alerts()->Close(PopupType::AlertPopup);
        player.AwaitGone("AlertPopup");
    }
    open(Some);
    // Three of five caravans have gone, so two are left. Of the resources, 100,000 - 99,700 = 300
    // are left, which is why the form can still send something.
    player.Await("SendResourcesForm/Window/Content/LeftToday/Value", "2");
    player.TakePicture("CaravansLeftToday");
    player.Tap("SendResourcesForm/Window/Footer/Send");  // Sends only the 300 that the weekly limit still allows.
    player.Await([&] { return AppModel::ReadUser().Units().Get().Any(UnitIs::TradingPayload && UnitIs::Moving); });
}

// Puts the outdated counters into the client's model after `Enter`, as entering loads the server's
// own data. Five caravans would use up today's share, but their only entry in the flow is dated a
// day back, so the form must offer the full five again.
TEST(TroopsScreensTest, CaravansOfYesterdayDontCountForToday) {
    constexpr int64_t Receiver = 1002;
    ScreenPlayer player;
    player.Enter();
    {
        // The server resets these counters at midnight, but the client only receives them with the next refresh.
        const auto user = AppModel::EditUser();
        auto& world = *user.RawGameData()->WorldData;
        const auto flow = New<UserResourceFlow>();
        flow->UserId = Receiver;
        flow->ResourceCaravansSentToday = 5;
        flow->AddResources(user.RawGameData()->NormalizationTime.AddDays(-1), -500);
        world.ResourcesFlow = {flow};
        world.ResourceCaravansSentToday = 20;
    }
    SendResourcesHelper::CheckAndOpenSendResources(New<SendResourcesState>(Receiver));
    player.Await("SendResourcesForm/Window/Content/LeftToday/Value", "5");
}

// Lets the minute for a free recall run out while the question about it is open. The alert appears
// in time, the clock then moves on by 70 seconds, and the answer comes too late. The game must now
// offer an item, and the troops must still be moving forward.
TEST(TroopsScreensTest, WhoThinksTooLongIsOfferedWhatStillCallsTroopsBack) {
    static constexpr auto HalfWay = static_cast<int32_t>(BlackMarketItemId::MovementBoost05);
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) {
        data.BlackMarketData->BoxesItems.GetOrAdd(HalfWay) = FromNames<BmiBox>(R"({"Count":1})");
    });
    player.Enter();
    const auto raid = TroopsFilterSettings::ThisUserOnSectorOrLocation(1003, {}, TroopsOrderId::Robbery);
    AppViewModel::Forms()->Open(FormType::TroopsSendingForm,
                                New<TroopsSendingState>(raid, TroopsFilterCategories::ThisUserAll));
    player.Tap("TroopsSendingForm/Window/Content/Selection/All");
    player.Tap("TroopsSendingForm/Window/Footer/Order/Send");
    // The player can call the troops back for free during the first minute, even after using an item that halves the
    // travel time.
    player.Await([] { return AppModel::ReadUser().Units().Get().Any(UnitIs::ThisUser && UnitIs::MovingForward); });
    {
        const auto user = AppModel::ReadUser();
        const auto march = user.Units().Get().FirstOrDefault(UnitIs::ThisUser && UnitIs::MovingForward);
        New<ApplyMovementBoostCmd>(UserRef(user, march), HalfWay)->Execute();
    }
    player.TapCaption("actionPanel-cancel");
    player.Await("AlertPopup/Box/Answers/First");
    player.clock->AdvanceMilliseconds(70'000);
    player.Tap("AlertPopup/Box/Answers/First");
    player.Await("BuyAndUseItemPopup");
    EXPECT_TRUE(AppModel::ReadUser().Units().Get().Any(UnitIs::ThisUser && UnitIs::MovingForward));
}

// With 20,000 more troops the army exceeds the upkeep it may have, so "Send" brings up an alert
// instead of a march. Its second answer opens the page of a research. The text there must be the
// one about players, because the target is a user and not a place on the map.
TEST(TroopsScreensTest, WhoSendsTooManyIsLedToWhatMakesHisArmiesLarger) {
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) { data.TroopsData->Troops->AddTroops(1, 20'000); });
    player.Enter();
    const auto raid = TroopsFilterSettings::ThisUserOnSectorOrLocation(1003, {}, TroopsOrderId::Robbery);
    AppViewModel::Forms()->Open(FormType::TroopsSendingForm,
                                New<TroopsSendingState>(raid, TroopsFilterCategories::ThisUserAll));
    player.Tap("TroopsSendingForm/Window/Content/Selection/All");
    player.Tap("TroopsSendingForm/Window/Footer/Order/Send");
    player.Tap("AlertPopup/Box/Answers/Second");
    player.Await("TechInfoForm");
    EXPECT_TRUE(player.Tells("TechInfoForm", "Max. army upkeep against players"));
}

// Compares the time on the form with the time the caravan really gets. The ally is reached three
// times as fast and the stranger isn't, so a form that forgot the boost, or gave it to everybody,
// would fail for one of the two.
TEST(TroopsScreensTest, ACaravanTakesAsLongAsThePlayerIsTold) {
    constexpr int64_t Ally = 1002, Stranger = 1003;
    // Marches to friends are three times as fast.
    ScreenPlayer player({SignInParameter<UnitSettings>(
        "us", R"({"CooperativeAttack":{"Enabled":1,"ScheduledAttackEnabled":1},"FastMovingBoost":3})")});
    player.Enter();
    for (const int64_t receiver : {Ally, Stranger}) {
        // Picks the caravan by its receiver. In the second round the first caravan may still be
        // under way, so waiting for just any caravan wouldn't do.
        const auto isThere = [&](const Ref<Unit>& unit) { return unit->TargetUserId == receiver; };
        const auto units = [] { return AppModel::ReadUser().Units().Get().Where(UnitIs::TradingPayload); };
        AppViewModel::Forms()->Open(New<SendResourcesState>(receiver));
        player.Await("SendResourcesForm/Window/Content/Receiver");
        const auto told = player.Read("SendResourcesForm/Window/Content/Figures/Time/Value");
        player.Tap("SendResourcesForm/Window/Footer/Send");
        player.Await([&] { return units().Any(isThere); });
        player.AwaitGone("SendResourcesForm");
        const auto way = units().FirstOrDefault(isThere)->StateMovingForward;
        // Arrival minus departure is the whole travel time, however long the test has waited
        // since. It is formatted in the same way as on the form, and the line break added below is
        // the one that `Read` puts at the end.
        const auto time = FormatHelper::GetDateTimeString(way->ArrivalTime - way->DepartureTime, DateFormatModes::Full);
        EXPECT_EQ(std::string(time) + "\n", told) << receiver;
    }
}

// Makes the same comparison for troops: from the sector, from the bunker, and from the bunker into
// the joint attack of an ally. One tap on "More" per march takes few troops, so there are enough
// left for the next one.
TEST(TroopsScreensTest, TroopsAreOnTheirWayAsLongAsThePlayerIsTold) {
    constexpr int64_t Ally = 1002, Stranger = 1003;
    // Marches to friends are three times as fast.
    ScreenPlayer player({SignInParameter<UnitSettings>(
        "us", R"({"CooperativeAttack":{"Enabled":1,"ScheduledAttackEnabled":1},"FastMovingBoost":3})")});
    Prepare(player, [](UserGameData& data) {
        Build(data, BuildingTypeId::BuildingIdBunker, 12);
        // Puts 40 troops at the player's own base, which the form lists under the bunker. Without
        // them, the last two marches would have no row to tap.
        data.WorldData->Units.Add(FromNames<Unit>(
            R"({"UnitId":-900,"OwnerUserId":1001,"TargetUserId":1001,"StateInTargetSector":{},
                "TroopsPayload":{"Order":7,"Troops":{"CountByType":{"1":40}}}})"));
    });
    player.Enter();
    player.server.Post("attack", R"({"UserId": 1002, "LocationId": 2004, "Minutes": 30})");
    // The attack is made on the server, so the client has to hear of it before its first entry can
    // be read below.
    player.Await([] {
        return !AppModel::ReadUser().Alliance().CooperativeAttack().GetAllianceCooperativeAttacks().IsNullOrEmpty();
    });
    const auto attack = AppModel::ReadUser().Alliance().CooperativeAttack().GetAllianceCooperativeAttacks()[0];
    const std::pair<TroopsFilterSettings, const char*> marches[] = {
        {TroopsFilterSettings::ThisUserOnSectorOrLocation(Stranger, {}, TroopsOrderId::Robbery), "Sector"},
        {TroopsFilterSettings::ThisUserOnSectorOrLocation(Stranger, {}, TroopsOrderId::Robbery), "BunkerPart/Bunker"},
        {TroopsFilterSettings::CooperativeAttack(AppModel::UserId(), Ally, {}, attack->AttackId, TroopsOrderId::Attack,
                                                 1),
         "BunkerPart/Bunker"}};
    for (const auto& [march, from] : marches) {
        const auto units = [] { return AppModel::ReadUser().Units().Get().Where(UnitIs::Moving); };
        // Earlier marches of this loop may still be moving. The new one is therefore recognized by
        // a larger number and then taken from the end of the list.
        const int32_t before = units().Count();
        AppViewModel::Forms()->Open(FormType::TroopsSendingForm,
                                    New<TroopsSendingState>(march, TroopsFilterCategories::ThisUserAll));
        player.Tap(std::string("TroopsSendingForm/Window/Content/") + from + "/0/Card/Choice/Quantity/More");
        const auto told = player.Read("TroopsSendingForm/Window/Footer/Order/Way/Time/Value");
        player.Tap("TroopsSendingForm/Window/Footer/Order/Send");
        player.Await([&] { return units().Count() > before; });
        player.AwaitGone("TroopsSendingForm");
        const auto way = units().Last()->StateMovingForward;
        const auto time =
            FormatHelper::GetDateTimeString(way->ArrivalTime - way->DepartureTime, DateFormatModes::Short);
        EXPECT_EQ(std::string(time) + "\n", told) << from;
        AppViewModel::Forms()->Close();
        player.AwaitGone("CommandCenter");
    }
}

// Fills the mailbox with battle reports and checks which of them the form relies on. Reports that
// say nothing about the target's own troops must be passed over, fallen troops are subtracted, and
// an old battle or a new occupant makes a report useless.
TEST(TroopsScreensTest, TheAttackerSeesHowManyTroopsTheLastReportFound) {
    // Places on the map are targets with negative ids: the settlement -2003 belongs to the note
    // 2003, which is updated at the end.
    constexpr int64_t Settlement = -2003, Stranger = 1007;
    ScreenPlayer player;
    player.Enter();
    // Opens the form anew for each check and then waits until the text appears in it. The order
    // depends on the target: a settlement is occupied, and a user is robbed.
    const auto expect = [&](int64_t target, const std::string& text) {
        const auto order = target == Settlement ? TroopsOrderId::Occupation : TroopsOrderId::Robbery;
        AppViewModel::Forms()->Open(
            FormType::TroopsSendingForm,
            New<TroopsSendingState>(TroopsFilterSettings::ThisUserOnSectorOrLocation(target, {}, order),
                                    TroopsFilterCategories::ThisUserAll));
        player.Await("TroopsSendingForm/Window/Content");
        player.Await([&] { return ScreenPlayer::Read("TroopsSendingForm").find(text) != std::string::npos; });
    };
    const auto leave = [&] {
        AppViewModel::Forms()->Close();
        player.AwaitGone("TroopsSendingForm");
    };
    const std::string noReport(Localized("forms-troopsSending-noReport"));
    for (const int64_t target : {Settlement, Stranger}) {
        expect(target, noReport);
        leave();
        // Newer reports about an outpost, a raid location and a shield don't show the troops of the target.
        for (const std::string members : {R"("ExternalSlotResult": {}, "IntelligenceResult": {"Troops": {}})",
                                          R"("SectorTypeId": 1, "AttackerWon": true, "OpponentTroopsInitial": {})",
                                          R"("OpponentTroopsInitial": {})"})
            player.server.Post("mail", R"({"TypeId": "BattleResult", "BattleResult": {"AttackerUserId": 1001,
                "SectorUserId": )" + std::to_string(target) + ", " + members + "}}");
        // This is the report that counts, although it is a minute older than the three before it.
        // It tells of 78 troops, which the form must show in place of the missing report. Waiting
        // for `FindReportOfTroops` makes sure that the mail has arrived before the form is opened.
        player.server.Post("mail", R"({"TypeId": "BattleResult", "Time": "now-1m", "BattleResult": {
            "AttackerUserId": 1001, "AttackerTroopsOrder": 4, "AttackerWon": true, "IntelligenceResult": {
                "Troops": {"CountByType": {"InfantryUnit3": 78}}, "ElementsPresence": {"p": 1}},
            "SectorUserId": )" + std::to_string(target) + "}}");
        player.Await([&] { return MailHelper::FindReportOfTroops(AppModel::ReadUser(), target) != nullptr; });
        expect(target, " · 78 ");
        player.TakePicture(target == Settlement ? "SettlementAfterScouting" : "TroopsSendingAfterScouting");
        if (target == Settlement) leave();
    }
    player.Tap("TroopsSendingForm/Window/Content/Options/General/Nobody/Choose");
    player.Await("SendGeneralSelectForm/Window/Content/EnemyElements/Papers", "1");
    player.TakePicture("GeneralAfterScouting");
    // The enemy replaces the fallen troops, so a report about an earlier battle shows a wrong number.
    const std::string noNewReport(Localized("forms-troopsSending-noReportSinceBattle"));
    // Both reports tell of 40 troops of which 30 fell, so 40 - 30 = 10 are left. Ten minutes after
    // the battle this number still holds. After three hours the form must say instead that there
    // is no report since the battle.
    for (const auto& [target, time, text] : {std::tuple(1004, "now-10m", std::string(" · 10 ")),
                                             {1006, "now-3h", noNewReport}}) {
        player.server.Post("mail", R"({"TypeId": "BattleResult", "Time": ")" + std::string(time) +
                                       R"(", "BattleResult": {"AttackerUserId": 1001, "AttackerTroopsOrder": 2,
            "AttackerWon": true, "OpponentTroopsInitial": {"CountByType": {"InfantryUnit1": 40}},
            "OpponentTroopsLosses": {"CountByType": {"InfantryUnit1": 30}},
            "SectorUserId": )" + std::to_string(target) + "}}");
        player.Await([&] { return MailHelper::FindReportOfTroops(AppModel::ReadUser(), target) != nullptr; });
        expect(target, text);
        player.TakePicture("TroopsSendingAfterBattle");
    }
    // Another player takes the settlement, so the report is about troops that have left.
    AppModel::LocationNotes().Update(2003, [](LocationNote& note) {
        // An occupation that starts now is later than the report about 78 troops, so that report
        // belongs to the previous occupant.
        note.OccupationStartTime = AppModel::ReadUser().Normalization().Time();
    });
    expect(Settlement, noReport);
}

TEST(TroopsScreensTest, ThePlayerStartsAJointAttackAndCallsItOff) {
    constexpr int64_t Tower = -2004;
    ScreenPlayer player;
    player.Enter();
    const auto target =
        TroopsFilterSettings::CooperativeAttack(AppModel::UserId(), Tower, {}, {}, TroopsOrderId::Attack);
    AppViewModel::Forms()->Open(FormType::CreateCooperativeAttackForm,
                                New<TroopsSendingState>(target, TroopsFilterCategories::ThisUserAll));
    player.Await("CreateCooperativeAttackForm/Window/Content/Sector/0");
    player.Tap("CreateCooperativeAttackForm/Window/Content/Selection/All");
    // Keeps one trooper at home. The reinforcement further down needs somebody who can still be
    // sent.
    player.Tap("CreateCooperativeAttackForm/Window/Content/Sector/0/Card/Choice/Quantity/Less");
    player.TakePicture("CreateJointAttack");
    // After a refusal, the troops are still selected.
    player.server.Post("faults", R"([{"Method": "ScheduleCooperativeAttack", "Code": 5}])");
    // The server refuses this first attempt. The second tap on "Send" follows without a new
    // selection, so it can only succeed if the form has kept the troops.
    player.Tap("CreateCooperativeAttackForm/Window/Footer/Order/Send");
    player.Await("ErrorPopup/Box/Buttons/0");
    player.TakeErrors();
    ScreenPlayer::PressBack();  // This error has no buttons to choose from.
    player.AwaitGone("ErrorPopup");
    // One second of delay keeps the cover on the screen long enough to be found. With quick
    // answers the wait could miss it. The delay is removed again as soon as the cover has been
    // seen.
    player.SetLatency(TimeSpan::FromSeconds(1));
    player.Tap("CreateCooperativeAttackForm/Window/Footer/Order/Send");
    player.Await("Cover/Sign");
    player.SetLatency({});
    player.Await("JointAttackDetailsForm/Window/Content/Slots/0");
    player.TakePicture("JointAttack");
    player.Tap("JointAttackDetailsForm/Window/Content/Slots/0/Slot/Buttons/Info");
    player.Tap("TroopsInfo/Window/Footer/Reinforce");
    player.Tap("TroopsSendingForm/Window/Content/Selection/All");
    player.TakePicture("ReinforceJointAttack");
    player.Tap("TroopsSendingForm/Window/Footer/Order/Send");
    player.Await("JointAttackDetailsForm/Window/Content/Slots/0");
    EXPECT_EQ(AppModel::ReadUser().Units().Get().Count(UnitIs::Moving && UnitIs::InCooperativeAttack()), 1);
    EXPECT_FALSE(player.Shows("JointAttackDetailsForm/Window/Content/Slots/0/Slot/Buttons/Remove"));
    player.Tap("JointAttackDetailsForm/Window/Footer/Cancel");
    player.Tap("AlertPopup/Box/Answers/First");
    player.AwaitGone("JointAttackDetailsForm");
    EXPECT_EQ(AppModel::ReadUser().Alliance().CooperativeAttack().GetUserCooperativeAttacks().Count(), 0);
}

// Opens the form for planning an attack on the tower and does nothing more. The callers choose
// troops, and a general if they need one, before they send it.
static void PlanJointAttack() {
    const auto target =
        TroopsFilterSettings::CooperativeAttack(AppModel::UserId(), -2004, {}, {}, TroopsOrderId::Attack);
    AppViewModel::Forms()->Open(FormType::CreateCooperativeAttackForm,
                                New<TroopsSendingState>(target, TroopsFilterCategories::ThisUserAll));
}

// A general must count in the strength both while the attack is planned and once it exists, so the
// two screens are compared. The attack is then sent off by hand, and a march that is under way
// must offer no button for sending more troops.
TEST(TroopsScreensTest, AGeneralLeadsAJointAttackWhichNobodyJoinsOnItsWay) {
    ScreenPlayer player;
    HaveGeneral(player, GeneralTypeId::TowerAttackGeneral1);
    player.Enter();
    PlanJointAttack();
    player.Tap("CreateCooperativeAttackForm/Window/Content/Options/General/Nobody/Choose");
    player.Tap("SendGeneralSelectForm/Window/Content/Generals/0");
    player.Tap("SendGeneralSelectForm/Window/Footer/Select");
    player.Tap("CreateCooperativeAttackForm/Window/Content/Selection/All");
    player.TakePicture("GeneralOfAJointAttack");  // This waits until the numbers stand still.
    const std::string strength = ScreenPlayer::Read("CreateCooperativeAttackForm/Window/Footer/Order/Power/Attack");
    player.Tap("CreateCooperativeAttackForm/Window/Footer/Order/Send");
    player.Await("JointAttackDetailsForm/Window/Content/Slots/0");
    EXPECT_EQ(ScreenPlayer::Read("JointAttackDetailsForm/Window/Content/Attack/Power/Attack"), strength);
    player.Tap("JointAttackDetailsForm/Window/Footer/Send");
    player.Tap("AlertPopup/Box/Answers/First");
    player.AwaitGone("JointAttackDetailsForm");
    AppViewModel::Forms()->Open(New<CommandCenterState>(CommandCenterTab::MovingUnits));
    player.Tap("CommandCenter/Pages/Marches/Content/List/0");
    player.Await("TroopsInfo/Window/Content/Troops/Rows/0");
    EXPECT_FALSE(player.Shows("TroopsInfo/Window/Footer/Send"));
}

// Shows the bonus while the attack is planned, once it has been applied, and after it has expired.
// The last two values belong together: 3,448 × 1.25 = 4,310.
TEST(TroopsScreensTest, AnItemMakesAJointAttackStronger) {
    constexpr int32_t MorePowerForADay = 16004;
    ScreenPlayer player;
    player.Enter();
    // The item is bought before the form opens, so the player has it when the popup lists what can
    // be used. This is the reason for row 2 there.
    New<BuyBlackMarketItemCmd>(MorePowerForADay, false, 1)->Execute();
    PlanJointAttack();
    player.Tap("CreateCooperativeAttackForm/Window/Content/Selection/All");
    player.Tap("CreateCooperativeAttackForm/Window/Content/JointAttack/Bonus/Line/Get");
    // Items that last a day are only offered if the player has them.
    player.Await("BuyAndUseItemPopup/Box/Items/2");
    player.TakePicture("JointAttackItems");
    EXPECT_FALSE(player.Shows("BuyAndUseItemPopup/Box/Items/3"));
    player.Tap("BuyAndUseItemPopup/Box/Items/2/Buy");
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
    player.Await([] { return ScreenPlayer::Tells("CreateCooperativeAttackForm", "Attack bonus: 25%  "); });
    player.Tap("CreateCooperativeAttackForm/Window/Footer/Order/Send");
    const std::string attack = "JointAttackDetailsForm/Window/Content/Attack/";
    player.Await(attack + "Power/Attack/Value", "4,310");
    player.TakePicture("JointAttackWithBonus");
    {
        const auto user = AppModel::EditUser();
        auto& attacks = user.Alliance().CooperativeAttack();
        // Setting the end of the bonus to the present time takes the bonus away. The event has to
        // be announced by hand, because a changed field alone doesn't tell the screen to calculate
        // again.
        attacks.GetUserCooperativeAttacks()[0]->BuffExpirationTime = user.Normalization().Time();
        attacks.OnChanged.Enqueue();
    }
    player.Await(attack + "Power/Attack/Value", "3,448");
}

// The order is important: the attack is planned first and the shield is bought afterwards, which
// is what brings up the warning. The shield is activated nevertheless, works until the attack
// leaves, and must then be gone from both the client and the server.
TEST(TroopsScreensTest, AShieldEndsWhenTheJointAttackLeaves) {
    ScreenPlayer player;
    player.Enter();
    PlanJointAttack();
    player.Tap("CreateCooperativeAttackForm/Window/Content/Selection/All");
    player.Tap("CreateCooperativeAttackForm/Window/Footer/Order/Send");
    player.Await("JointAttackDetailsForm/Window/Content/Slots/0");
    // The game warns that the attack will end the shield.
    ItemPurchase::BuyAndUse(StaticData::Current()->BlackMarketData->GetType(11100), nullptr);
    player.Await("PurchaseConfirmationPopup/Box/Answers/Ok");
    EXPECT_TRUE(ScreenPlayer::Tells("PurchaseConfirmationPopup",
                                    "You'll lose this shield when your joint attack starts. Activate it anyway?"));
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
    const auto isProtected = [] {
        return AppModel::ReadUser().Effect().IsActiveEffectForCurrentUser(EffectTypeId::UserFullProtection);
    };
    player.Await(isProtected);
    // 30 × 60,000 milliseconds are half an hour, enough for the attack to start. The wait for a
    // moving unit confirms that it has.
    player.clock->AdvanceMilliseconds(30 * 60'000);
    player.Await([] { return AppModel::ReadUser().Units().Get().Any(UnitIs::MovingForward); });
    EXPECT_FALSE(isProtected());
    player.TellTime();
    // The client could have ended the effect only for itself. The server's own state shows that no
    // effect is left there either.
    EXPECT_EQ(JsonMain::FromJsonStr<User>(player.server.Get("state.wire"))->GameData->EffectData->EffectItems.Count(),
              0);
}

// Compares the strength of one garrison on two screens, its card and its details. The troops must
// have arrived before the list is opened, and the card is read before the tap that leads away from
// it.
TEST(TroopsScreensTest, AGarrisonIsAsStrongInItsListAsOnItsCard) {
    ScreenPlayer player;
    player.server.Post("rank", R"({"RankId": "Leader"})");
    player.Enter();
    AppViewModel::Forms()->Open(FormType::AllianceCityInfoForm);
    player.Tap("AllianceCityInfoForm/Tabs/Units");
    player.Tap("AllianceCityInfoForm/Pages/Units/Footer/Reinforce");
    player.Tap("TroopsSendingForm/Window/Content/Selection/All");
    player.Tap("TroopsSendingForm/Window/Footer/Order/Send");
    AwaitUnits(player, [](const auto& units) { return units.Any(UnitIs::ThisUser && UnitIs::InTargetSector); });
    AppViewModel::Forms()->Open(FormType::AllianceCityInfoForm);
    player.Tap("AllianceCityInfoForm/Tabs/Units");
    const std::string card = "AllianceCityInfoForm/Pages/Units/Content/List/0/Card";
    player.Await(card);
    const std::string strength = ScreenPlayer::Read(card + "/Group/Powers");
    player.Tap(card);
    player.Await("TroopsInfo/Window/Content/Troops/Rows/0");
    EXPECT_EQ(ScreenPlayer::Read("TroopsInfo/Window/Content/Troops/Power/Powers"), strength);
    EXPECT_TRUE(ScreenPlayer::Tells("TroopsInfo/Window/Content/Troops/Rows/1", "Power: 1,260"));  // 40 × 30 + 5%
}

TEST(TroopsScreensTest, TheLeaderCallsOffTheAttackOfAnAlly) {
    ScreenPlayer player;
    // The attack belongs to user 1002, so the player needs the rank of the leader to call it off.
    // The rank is set before `Enter`, so the client starts with it.
    player.server.Post("rank", R"({"RankId": "Leader"})");
    player.Enter();
    player.server.Post("attack", R"({"UserId": 1002, "LocationId": 2004, "Minutes": 10})");
    Embassy::Open(EmbassyTab::JointAttacks);
    player.Tap("EmbassyForm/Pages/Attacks/Content/List/0/Buttons/Details");
    player.Tap("JointAttackDetailsForm/Window/Footer/Cancel");
    player.Tap("AlertPopup/Box/Answers/First");
    // The screen closes at once, although the alliance still has the attack until the next refresh.
    ScreenPlayer::PlayFrames(30);
    // The test plays a fixed number of frames instead of waiting for the form to go. A wait would
    // also accept a form that stays open until the next refresh.
    EXPECT_FALSE(player.Shows("JointAttackDetailsForm"));
    EXPECT_TRUE(player.Shows("EmbassyForm"));
}

// Takes an ally's joint attack from the list in the embassy to its battle report, and checks on
// the way when slots and bonuses are offered. The attack starts after ten minutes, and the test
// doesn't push the server's clock on before the very end, so the purchases come first.
TEST(TroopsScreensTest, ThePlayerJoinsTheAttackOfAnAlly) {
    ScreenPlayer player;
    player.Enter();
    // The attack starts before a research ends and sends a report.
    player.server.Post("attack",
                       R"({"UserId": 1002, "LocationId": 2004, "Minutes": 10})");
    Embassy::Open(EmbassyTab::JointAttacks);
    player.Tap("EmbassyForm/Pages/Attacks/Content/List/0/Buttons/Details");
    player.Await("JointAttackDetailsForm/Window/Content/Slots/1");
    player.TakePicture("JointAttackOfAlly");
    // There are already more slots than members who can join, so no further slot is sold.
    const std::string slot = "JointAttackDetailsForm/Window/Content/Slots/3/Slot/";
    player.Await(slot + "Action", "There are enough slots for everyone who can join.");
    EXPECT_FALSE(player.Shows(slot + "Buttons/Unlock"));
    EXPECT_FALSE(player.Shows("JointAttackDetailsForm/Window/Content/Slots/4"));
    // With more members, another slot makes sense. They join after `Enter` here, so the alliance
    // is loaded again before the test waits for the button.
    AddAllies(player);
    AllianceLoader::Update();
    player.Await(slot + "Buttons/Unlock");
    // If the player plans another attack on this target, the game mentions the first one.
    AppViewModel::Forms()->Close();
    AppViewModel::Popups()->Open(PopupType::GlobalMapTowerMenuPopup,
                                 Ref(const_cast<LocationNote*>(AppModel::LocationNotes()[2004].Get())));
    player.Tap("GlobalMapTowerMenuPopup/Box/Buttons/JointAttack");
    player.Await("AlertPopup/Box/Message", "Major Okafor is already gathering troops for a joint attack here.");
    player.Tap("AlertPopup/Box/Answers/First");
    player.Await("JointAttackDetailsForm/Window/Content/Slots/1");
    const std::string bonus = "JointAttackDetailsForm/Window/Content/Attack/Bonus/";
    player.Tap(bonus + "Get");
    player.Await("BuyAndUseItemPopup/Box/Items/1");
    player.Tap("BuyAndUseItemPopup/Box/Items/0/Buy");
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
    player.Await(bonus + "Power", "Attack bonus: 10%");
    // The game doesn't offer a bonus that the attack already has.
    player.Tap(bonus + "Get");
    player.Await("BuyAndUseItemPopup/Box/Items/0");
    EXPECT_TRUE(ScreenPlayer::Tells("BuyAndUseItemPopup/Box/Items", "Joint attack power +25%"));
    EXPECT_FALSE(player.Shows("BuyAndUseItemPopup/Box/Items/1"));
    player.Tap("BuyAndUseItemPopup/Box/Answers/Cancel");
    // One item opens all slots.
    New<BuyBlackMarketItemCmd>(16000, false, 1)->Execute();
    // With the item in stock, the button is called "Choose" and opens a popup. Without it the path
    // is "Pay", as in the test about a cancelled attack.
    player.Tap("JointAttackDetailsForm/Window/Content/Slots/3/Slot/Buttons/Unlock/Choose");
    player.Await("CooperativeAttackSlotOpenPopup/Box/All");
    player.TakePicture("JointAttackPlaces");
    // Another member opens a slot first.
    const auto open = [](int32_t place, std::optional<int64_t> openerId) {
        // Sets who has opened a slot, in the client's model alone. An id stands for another member
        // who was faster, and `nullopt` closes the slot again for the next attempt.
        const auto user = AppModel::EditUser();
        auto& attacks = user.Alliance().CooperativeAttack();
        attacks.GetAllianceCooperativeAttacks()[0]->Slots[place]->OpenerId = openerId;
        attacks.OnChanged.Enqueue();
    };
    // The popup for this slot is still open, so it has to give way to the message. Places are
    // counted from 0, which is why place 3 is called slot 4 in the question further down.
    open(3, 1004);
    player.Await("AlertPopup/Box/Message", "Another member has just unlocked this slot.");
    EXPECT_FALSE(player.Shows("CooperativeAttackSlotOpenPopup"));
    player.Tap("AlertPopup/Box/Answers/First");
    open(3, std::nullopt);
    player.Tap("JointAttackDetailsForm/Window/Content/Slots/3/Slot/Buttons/Unlock/Choose");
    player.Tap("CooperativeAttackSlotOpenPopup/Box/One");
    player.Await("PurchaseConfirmationPopup/Box/Answers/Ok");
    EXPECT_TRUE(ScreenPlayer::Tells("PurchaseConfirmationPopup", "Unlock slot 4?"));
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
    player.TapCaption("global-app_no");
    player.Await("JointAttackDetailsForm/Window/Content/Slots/3/Slot/Buttons/Join");
    // Place 3 is open already, so the choice of all slots is tried on place 4. The button for
    // joining at place 5 then shows that more than the tapped slot was opened.
    player.Tap("JointAttackDetailsForm/Window/Content/Slots/4/Slot/Buttons/Unlock/Choose");
    player.Tap("CooperativeAttackSlotOpenPopup/Box/All");
    player.TapCaption("global-app_no");
    player.Await("JointAttackDetailsForm/Window/Content/Slots/5/Slot/Buttons/Join");
    player.Tap("JointAttackDetailsForm/Window/Content/Slots/1/Slot/Buttons/Join");
    player.Await("TroopsSendingForm/Window/Content/Sector/0");
    player.Tap("TroopsSendingForm/Window/Content/Selection/All");
    player.Tap("TroopsSendingForm/Window/Footer/Order/Send");
    player.Await("CommandCenter/Pages/Marches/Content/List/0");
    player.Tap("CommandCenter/Header/Close");
    // The condition is asked again and again until the report is open, and `frame` keeps its count
    // between the calls, hence `mutable`. The first call and every twentieth one after it move the
    // server on by a minute. The popup of a finished quest is closed whenever it appears.
    player.Await([&, frame = 0]() mutable {
        // Only the newest report opens by itself, so the client must get the news of each minute separately.
        if (frame++ % 20 == 0) player.server.Post("clock", R"({"Advance": "1m"})");
        const auto ok = "PeriodicQuestCompletePopup/Box/Answers/Ok";
        if (player.Shows(ok)) player.Tap(ok);
        return player.Shows("BattleResultForm/Window/Content/Battle");
    });
    player.TakePicture("ReportOfAJointAttack");
}

// The player has no item for slots here, so the button leads to a payment. While its question is
// open, the attack disappears from the client's list. The question has to go with it, or the
// player could still pay for a slot of an attack that no longer exists.
TEST(TroopsScreensTest, ThePlayerBuysNothingForAJointAttackThatWasCancelled) {
    ScreenPlayer player;
    AddAllies(player);
    player.Enter();
    player.server.Post("attack", R"({"UserId": 1002, "LocationId": 2004, "Minutes": 30})");
    Embassy::Open(EmbassyTab::JointAttacks);
    player.Tap("EmbassyForm/Pages/Attacks/Content/List/0/Buttons/Details");
    player.Tap("JointAttackDetailsForm/Window/Content/Slots/3/Slot/Buttons/Unlock/Pay");
    player.Await("PurchaseConfirmationPopup");
    {
        const auto user = AppModel::EditUser();
        auto& attacks = user.Alliance().CooperativeAttack();
        attacks.GetAllianceCooperativeAttacks().Clear();
        attacks.OnChanged.Enqueue();
    }
    player.AwaitGone("PurchaseConfirmationPopup");
}

}
}
