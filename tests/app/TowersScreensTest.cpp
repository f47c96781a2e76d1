/*
 * Plays through the screens of alliance towers, which the scene paths call emitters. Most tests
 * open the list of alliance 501, enter a tower and go through its tabs; one comes in from the
 * global map instead. Server posts set the rank, resources or an attack, and flags passed to
 * ScreenPlayer set limits that later show up in the texts. Marches and upgrades finish when the
 * test clock is moved, so each long wait is an Advance followed by a wait for the screen.
 */
#include <gtest/gtest.h>

#include "app/ScreenPlayer.h"
#include "core/Locator.h"
#include "engine/widgets/Image.h"
#include "model/alliance/AllianceTowerWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/map/Location.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/LocationTowerData.h"
#include "model/map/LocationWrapper.h"
#include "model/player/UserReadGuard.h"
#include "screens/forms/AllianceStates.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/scene/MainSceneView.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {
namespace {

TEST(TowersScreensTest, ThePlayerHelpsToImproveATowerOfHisAlliance) {
    // The number after the colon is how many contributions the next level needs. It comes back
    // below as "1 of 100", so one gift is far from enough to start the upgrade here.
    ScreenPlayer player({"towers_fortification_enabled", "tower_resources_sendings_count:100"});
    player.Enter();
    AppViewModel::Forms()->Open(FormType::AllianceEmittersForm, New<AllianceFormState>(501));
    player.Await("AllianceEmittersForm/Window/Content/List/1");
    player.TakePicture("AllianceEmitters");

    player.Tap("AllianceEmittersForm/Window/Content/List/1");
    player.Await("EmitterInfoForm/Pages/Info/Content/Upgrade/Next/Part/Buttons/Give");
    player.TakePicture("Emitter");
    player.Tap("EmitterInfoForm/Pages/Info/Content/Upgrade/Next/Part/Buttons/Give");
    player.Await("PurchaseConfirmationPopup/Box/Answers/Ok");
    player.TakePicture("EmitterGive");
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
    player.Await("Upgrade/Next/Giving/Given", "Contributions towards the next level: 1 of 100");

    // Each name is used for the tab, for its page and for the picture, so the three must stay
    // alike. std::string comes first because two character pointers cannot be added.
    for (const auto* tab : {"Units", "Conversion", "Antigen", "History"}) {
        player.Tap(std::string("EmitterInfoForm/Tabs/") + tab);
        player.Await(std::string("EmitterInfoForm/Pages/") + tab);
        player.TakePicture(std::string("Emitter") + tab);
    }
    // History is the last tab of the loop, so its page is still open here. Another order of the
    // tabs would break this check.
    EXPECT_TRUE(player.Shows("EmitterInfoForm/Pages/History/Content/List/0"));

    player.Tap("EmitterInfoForm/Tabs/Info");
    player.Tap("EmitterInfoForm/Pages/Info/Content/Fortifications/List/1");
    player.Await("FortificationInfoForm/Window/Content/Requirements/List/0");
    player.TakePicture("Fortification");
    // The requirements have already been awaited, so the missing buttons are not just late: this
    // fortification offers no way to contribute.
    EXPECT_FALSE(player.Shows("FortificationInfoForm/Window/Content/Upgrade/Next/Part/Buttons"));
}

// The tower is lost while its form is open. The form must close without a tap and leave the list
// of the alliance, now one tower shorter.
TEST(TowersScreensTest, ATowerThatOthersTakeClosesWithAllOfIt) {
    ScreenPlayer player;
    player.Enter();
    AppViewModel::Forms()->Open(FormType::AllianceEmittersForm, New<AllianceFormState>(501));
    player.Await("AllianceEmittersForm/Window/Content/List/1");
    player.Tap("AllianceEmittersForm/Window/Content/List/1");
    player.Await("EmitterInfoForm/Pages/Info");
    player.server.Post("invade", R"({"UserId": 1003, "LocationId": 2005, "Troops": {"1": 3000}})");
    player.Await("AllianceEmittersForm/Window/Content/List/0");
    EXPECT_FALSE(player.Shows("AllianceEmittersForm/Window/Content/List/1"));
}

TEST(TowersScreensTest, ATowerGrowsWhileThePlayerLooksOn) {
    // With a count of 1, a single contribution completes the level's needs, and Start can be
    // tapped right after Give.
    ScreenPlayer player({"tower_resources_sendings_count:1"});
    player.server.Post("give", R"({"Money": 30000, "Uranium": 30000, "Titanite": 30000})");
    // Rank and resources are posted before Enter, so the game already loads with them.
    player.server.Post("rank", R"({"RankId": "Leader"})");
    player.Enter();
    AppViewModel::Forms()->Open(FormType::AllianceEmittersForm, New<AllianceFormState>(501));
    player.Tap("AllianceEmittersForm/Window/Content/List/1");
    player.Tap("EmitterInfoForm/Tabs/Units");
    player.Await("EmitterInfoForm/Pages/Units/Content/Rights");
    player.TakePicture("EmitterOfLeader");
    player.Tap("EmitterInfoForm/Tabs/Antigen");
    player.Await("EmitterInfoForm/Pages/Antigen/Content/Antigen/Amount/Choice/Number");
    player.TakePicture("EmitterSendsAntigen");
    player.Tap("EmitterInfoForm/Tabs/Info");
    player.Await("EmitterInfoForm/Pages/Info/Content/Facts/Bar/Antigen", "Antigen: 120/500");
    player.Tap("EmitterInfoForm/Pages/Info/Content/Buttons/Send");
    player.Tap("SendAntigenForm/Window/Content/Antigen/Amount/Send");
    player.Await("SendAntigenForm/Window/Content/Antigen/Amount/Empty");
    player.TakePicture("AntigenSent");
    // Reads the model, because the screen in front shows only the sending tower. That tower held
    // 120, so more than 200 can only be found in another one. The read guard lives for one poll.
    player.Await([] {
        const auto user = AppModel::ReadUser();
        return user.Locations()
            .GetByIds(user.Alliance().Towers().OccupiedTowerIds())
            .Any([](const auto& tower) { return tower->GameData->TowerData->Antigen > 200; });
    });
    player.Tap("SendAntigenForm/Header/Back");
    player.Await("EmitterInfoForm/Pages/Info/Content/Facts/Bar/Antigen", "Antigen: 0/500");
    const std::string upgrade = "EmitterInfoForm/Pages/Info/Content/Upgrade/";
    player.Tap(upgrade + "Next/Part/Buttons/Give");
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
    // Giving and starting are separate steps. The upgrade runs only after this tap, and the Boost
    // node shows that it does.
    player.Tap(upgrade + "Next/Part/Buttons/Start");
    player.Await(upgrade + "Running/Boost");
    player.TakePicture("EmitterGrows");
    // One hour: 60 × 60 × 1000 milliseconds. It is enough to bring the tower from level 1 to
    // "Level 2 / 3".
    player.clock->AdvanceMilliseconds(3'600'000);
    player.TellTime();
    player.Await(upgrade + "Level", "Level 2 / 3");
    // The bar was growing when it was hidden. It must be empty when it is shown again.
    EXPECT_EQ(SceneNode::Find(upgrade + "Next/Giving/Bar/Fill")->Get<Image>()->FillAmount(), 0);
}

TEST(TowersScreensTest, WhoEntersATowerFromTheMapSeesWhereItsAntigenCanGo) {
    ScreenPlayer player;
    player.Enter();
    player.Tap("Buttons/Map");
    player.Await("Locations/Location/Upright");
    // Moves the map to the tower, so that the notes of that region get loaded. The wait that
    // follows is needed because the entry for 2006 is null until then, and the popup would be
    // given a null pointer.
    Service<MainSceneManager>()->Context()->GlobalMap->CurrentPosition.Set({127, 90});
    player.Await([] { return AppModel::LocationNotes()[2006] != nullptr; });
    // The popup takes a pointer to a note that is not const, while the manager hands out const
    // ones.
    const auto tower = const_cast<LocationNote*>(AppModel::LocationNotes()[2006].Get());
    AppViewModel::Popups()->Open(PopupType::GlobalMapTowerMenuPopup, tower);
    player.Tap("GlobalMapTowerMenuPopup/Box/Buttons/Enter");
    player.Tap("EmitterInfoForm/Tabs/Antigen");
    player.Await("EmitterInfoForm/Pages/Antigen/Content/Antigen/Towers/0");
}

TEST(TowersScreensTest, TroopsBecomeMutantsInATower) {
    ScreenPlayer player;
    player.server.Post("rank", R"({"RankId": "Leader"})");
    player.Enter();
    // Used twice: to reach the tower before the troops are sent, and again after they have
    // arrived, so the second visit starts from a newly opened list.
    const auto open = [&] {
        AppViewModel::Forms()->Open(FormType::AllianceEmittersForm, New<AllianceFormState>(501));
        player.Tap("AllianceEmittersForm/Window/Content/List/0");
    };
    open();
    player.Tap("EmitterInfoForm/Tabs/Units");
    player.Tap("EmitterInfoForm/Pages/Units/Footer/Send");
    // A tap on the slider selects half of the troops.
    player.Tap("TroopsSendingForm/Window/Content/Sector/2/Card/Choice/Quantity/Slider");
    player.Tap("TroopsSendingForm/Window/Footer/Order/Send");
    player.Await("CommandCenter/Pages/Marches/Content/List/0");
    // An hour is enough for the march to arrive. The Return button awaited below depends on it.
    player.clock->Advance(TimeSpan::FromHours(1));
    player.TellTime();
    player.Tap("CommandCenter/Header/Back");
    // This button appears when the troops have arrived.
    player.Await("EmitterInfoForm/Pages/Units/Content/Ways/Return");
    open();
    player.Tap("EmitterInfoForm/Tabs/Conversion");
    const std::string page = "EmitterInfoForm/Pages/Conversion/";
    player.Await(page + "Content/Troops/0");
    player.Tap(page + "Content/Troops/0/Card/Choice/Quantity/Slider");
    player.TakePicture("EmitterConverts");
    player.Tap(page + "Footer/Convert");
    // The number 90 must appear on two pages: here behind the slash, and below as the amount on
    // the Antigen page. A change to the troops or the slider changes both.
    player.Await(page + "Content/Antigen", "Antigen: 0 / 90");
    player.Tap("EmitterInfoForm/Tabs/Antigen");
    player.Await("EmitterInfoForm/Pages/Antigen/Content/Antigen/Amount/Choice/Number/Text", "90");
}

TEST(TowersScreensTest, WhereDefendersAreLimitedThePlayerBuysThemMorePlaces) {
    ScreenPlayer player({"defender_limit_enabled"});
    player.Enter();
    AppViewModel::Forms()->Open(FormType::AllianceEmittersForm, New<AllianceFormState>(501));
    player.Tap("AllianceEmittersForm/Window/Content/List/1");
    player.Await("EmitterInfoForm/Pages/Info/Content");
    player.Tap("EmitterInfoForm/Tabs/Units");
    // The path leaves out the name of the form. A path may start at an inner node, as
    // "Buttons/Map" does in the map test.
    const std::string places = "Pages/Units/Content/Places/";
    player.Await(places + "2/Place/Place/Buttons/Buy");
    player.TakePicture("EmitterPlaces");
    player.Tap(places + "2/Place/Place/Buttons/Buy");
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
    // One slot bought out of one on offer. The heading has to count the purchase while the page
    // stays open.
    player.Await(places + "2/Heading", "Additional slots (1/1)");
}
}
}
