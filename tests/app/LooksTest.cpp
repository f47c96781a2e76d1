/*
 * Drives the app through typical screens and takes a named picture at each stop. The first test
 * opens six forms directly through the view model. The second plays one continuous path from the
 * first screen through a reward, a building, the shop and the quests to the map and a battle
 * report. Its steps build on one another and can't be reordered. A wait for a node or for some
 * frames usually precedes a picture, so that the screen has settled.
 */
#include <gtest/gtest.h>

#include "app/Marches.h"
#include "app/ScreenPlayer.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {
namespace {

/// Takes pictures of a few typical screens. This is fast enough to repeat it with other languages and screen sizes.
TEST(LooksTest, ScreensLookRightInEachLanguageAndSize) {
    ScreenPlayer player;
    player.Enter();
    player.TakePicture("LooksBase");
    for (const auto form : {FormType::QuestsForm, FormType::MailForm, FormType::BankForm, FormType::RadarForm,
                            FormType::GeneralsCenterForm, FormType::CurrentUserInfoForm}) {
        // The forms follow one another without a Close() between them. The name of the picture
        // ends with the text of the form type, so each type here needs a text of its own.
        AppViewModel::Forms()->Open(form);
        ScreenPlayer::PlayFrames(10);
        player.TakePicture("Looks" + std::string(ToString(form).View()));
    }
}

/// Takes pictures of the screens that players see most, from the first screen to a reward.
TEST(LooksTest, TheMostImportantScreensLookRight) {
    ScreenPlayer player;
    player.Start();
    player.Await("Intro/Buttons/NewGame");
    player.TakePicture("LooksFirst");
    player.Tap("Intro/Buttons/NewGame");
    player.AwaitScene(SceneId::Main);
    player.Await("Navigation/Quests/Done/Reward");
    ScreenPlayer::PlayFrames(30);
    player.TakePicture("LooksMain");
    player.Tap("Navigation/Quests/Done/Reward");
    player.Await("QuestRewardPopup/Box/Ok");
    player.TakePicture("LooksPopup");
    ScreenPlayer::PressBack();
    // The next tap is meant for the main screen behind the popup, so the popup has to be gone
    // first.
    player.AwaitGone("QuestRewardPopup");
    player.Tap("Slot5/b_108/Boost");
    player.Await("Slot5/b_108/Grown");
    player.Tap("Slot5/b_108/Grown");
    player.Await("BuildingInfoForm");
    player.TakePicture("LooksBuilding");
    AppViewModel::Forms()->Close();
    AppViewModel::Forms()->Open(FormType::UnitShopForm);
    player.Await("Infantry/Content/Troops/0/Card/Head/Name");
    player.TakePicture("LooksTraining");
    // Vehicles cost more than infantry, so their prices need more room.
    player.Tap("UnitShopForm/Tabs/Armoured");
    player.Await("Armoured/Content/Troops/0/Card/Head/Name");
    player.TakePicture("LooksVehicles");
    AppViewModel::Forms()->Close();
    AppViewModel::Forms()->Open(FormType::QuestsForm);
    player.Await("Recommended/Quest/Row/Actions/Open/Go");
    player.TakePicture("LooksQuests");
    AppViewModel::Forms()->Close();
    player.Tap("Buttons/Map");
    player.Await("Locations/Location/Upright");
    constexpr int64_t Neighbour = 1004, Attacker = 1003;
    SendRobbers(AppModel::UserId(), Neighbour, 11);
    // The first call sends robbers from the player to the neighbour, this one sends them to the
    // player. The wait for a hostile marker needs the second march.
    SendRobbers(Attacker, AppModel::UserId(), 26);
    player.Await("Units/March/Marker/Look/Hostile");
    player.AwaitGone("Open/Title");  // the name of the introduction, which is shown at first
    player.TakePicture("LooksMap");
    // The two armies differ in length, with 80 and 30 troops of two types against 40 of one type,
    // so the picture shows uneven lists.
    player.server.Post("mail", R"({"TypeId": "BattleResult", "BattleResult": {
        "SectorUserId": 1003, "AttackerUserId": 1001, "DefenderUserId": 1003, "AttackerTroopsOrder": 2,
        "AttackerWon": true, "TroopsInitial": {"CountByType": {"InfantryUnit1": 80, "InfantryUnit2": 30}},
        "TroopsLosses": {"CountByType": {"InfantryUnit1": 9}},
        "OpponentTroopsInitial": {"CountByType": {"InfantryUnit1": 40}},
        "OpponentTroopsLosses": {"CountByType": {"InfantryUnit1": 30}},
        "RobberyResult": {"Resources": {"Money": 3200, "Uranium": 400}}}})");
    player.Await("BattleResultForm/Window/Content/Battle/Duel/Armies/Own/Troops/List/0");
    player.TakePicture("LooksReport");
}

}
}
