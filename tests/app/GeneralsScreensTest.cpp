/*
 * Plays through the screens for generals: collection, improvement, skills, scrolls, monsters,
 * slots and revival. Some tests work with the prepared generals, others first change the data so
 * that generals are missing or dead, and that happens before Enter. The forms are opened by
 * category or by their tabs, and the tests wait for content on the page before they tap or take a
 * picture. Where a general is hurt or away, the tests follow the popups that lead from the refused
 * action to the remedy. Within a test, later steps count on the generals that earlier steps have
 * used up, sent away or spared.
 */
#include <gtest/gtest.h>

#include "app/PreparedPlayer.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/ScrollView.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/heroes/UserGeneralsData.h"
#include "model/heroes/UserMonstersData.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/UserBlackMarketData.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserAccount.h"
#include "model/player/UserEditGuard.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/GeneralsStates.h"
#include "screens/generals/GeneralsHelper.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {
namespace {

TEST(GeneralsScreensTest, ThePlayerSeesWhatHisGeneralsCouldBecome) {
    ScreenPlayer player;
    player.Enter();
    AppViewModel::Forms()->Open(FormType::GeneralsCenterForm);
    player.Await("Pages/Collection/Content/Info/All/Generals/3");
    player.TakePicture("Generals");
    // The page scrolls back to its top, which shows the selected general.
    const auto isAtTop = [] {
        const auto page = SceneNode::Find("Pages/Collection/Content")->GetInParents<ScrollView>();
        // The top has the position 1. The small margin accepts a page that stops a tiny bit short
        // of it.
        return page->NormalizedPosition().y > 0.99f;
    };
    player.Swipe(player.Scaled({270, 200}), player.Scaled({270, 700}));
    // This proves that the swipe really moved the page. Otherwise the wait after the tap could
    // succeed although nothing scrolled back.
    EXPECT_FALSE(isAtTop());
    player.Tap("Pages/Collection/Content/Info/All/Generals/3");
    player.Await(isAtTop);

    // A general with the highest level needs others of the same rank, but there are none.
    AppViewModel::Forms()->Open(New<GeneralsCenterState>(GeneralCenterCategory::Craft));
    player.Await("Pages/Craft/Content/Craft/All/Generals/3");
    player.Tap("Pages/Craft/Content/Craft/All/Generals/0");
    // The shade marks a general that can't be used for the chosen one. The tap that follows must
    // still explain why, instead of doing nothing.
    player.Await("Pages/Craft/Content/Craft/All/Generals/1/Shade");
    player.Tap("Pages/Craft/Content/Craft/All/Generals/1");
    player.Await("AlertPopup/Box/Message", "You need more generals of the same rank to earn the next star.");
    player.Tap("AlertPopup/Box/Answers/First");
    // A second tap on the chosen general takes the choice back, so the preview disappears and
    // another general can be chosen.
    player.Tap("Pages/Craft/Content/Craft/All/Generals/0");
    player.AwaitGone("Pages/Craft/Content/Craft/After");

    // The screen shows the result before one general is used up for another.
    player.Tap("Pages/Craft/Content/Craft/All/Generals/1");
    player.Await("Pages/Craft/Content/Craft/After");
    player.Tap("Pages/Craft/Content/Craft/All/Generals/2");
    player.Await("Pages/Craft/Footer/Improve");
    player.TakePicture("GeneralsCraft");
    player.Tap("Pages/Craft/Footer/Improve");
    player.Await("AlertPopup/Box/Message", "You'll lose Major Storm. Continue?");
    // The second answer declines. The general is kept, so the steps below still find the same
    // collection.
    player.Tap("AlertPopup/Box/Answers/Second");

    AppViewModel::Forms()->Open(New<GeneralsCenterState>(GeneralCenterCategory::Dislocation));
    player.Await("Pages/Dislocations/Content/All/Generals/1");

    player.TakePicture("GeneralsInSector");
    // Each entry names a category, its picture and an element of the page that the category opens.
    // The picture is taken only after that element is there, so it can't show the previous page.
    for (const auto& [category, picture, content] :
         {std::tuple(GeneralCenterCategory::Awake, "GeneralsAwake", "Pages/Collection/Content/Awake/All/Generals/3"),
          std::tuple(GeneralCenterCategory::Skill, "GeneralsSkills", "Pages/Collection/Content/Skills/All/Generals/3"),
          std::tuple(GeneralCenterCategory::Scrolls, "GeneralsNew", "Pages/Summon/Content/Groups/1/Items/0"),
          std::tuple(GeneralCenterCategory::Monster, "GeneralsMonsters", "Pages/Monsters/Content/Items/0/Picture")}) {
        AppViewModel::Forms()->Open(New<GeneralsCenterState>(category));
        player.Await(content);
        player.TakePicture(picture);
    }
    // The loop ended at the monsters, so the scrolls have to be opened again.
    AppViewModel::Forms()->Open(New<GeneralsCenterState>(GeneralCenterCategory::Scrolls));
    player.Tap("Pages/Summon/Content/Groups/0/Items/2/Item");  // This shows the chances for each kind of general.
    player.Await("ItemDescriptionPopup/Box/Text");
    player.TakePicture("ScrollChances");
    player.Tap("ItemDescriptionPopup/Box");
    player.Tap("Pages/Summon/Content/Groups/0/Items/2/Buttons/BuyAndUse");
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
    player.Await("GeneralsActivityPopup/Box/Stage/Picture");
    player.TakePicture("NewGeneral");
    player.Tap("GeneralsActivityPopup/Box/Ok");
    AppViewModel::Forms()->Open(New<GeneralsCenterState>(GeneralCenterCategory::Dislocation));

    // The album shows all generals and their highest ranks.
    player.Tap("Pages/Dislocations/Content/All/Album");
    const char* page = "GeneralsCollectionForm/Window/Content/Pages/0";
    // A page of the album fills up after the form has opened, so the third general is awaited
    // before the picture.
    player.Await(std::string(page) + "/Generals/2");
    player.TakePicture("GeneralsAlbum");
    player.Tap(std::string(page) + "/Generals/0");
    player.Await("GeneralDescriptionPopup/Box/Skills/1");
    player.TakePicture("GeneralDescription");
    player.Tap("GeneralDescriptionPopup/Box/Ok");
    AppViewModel::Popups()->Open(PopupType::GeneralEventInfoPopup);
    player.Await("GeneralEventInfoPopup/Box/Rewards/0");
    AppViewModel::Popups()->Close(PopupType::GeneralEventInfoPopup);
}

TEST(GeneralsScreensTest, AGeneralLearnsFromABookAndFightsAMonster) {
    ScreenPlayer player;
    // The energy grows by 10 per hour.
    Prepare(player, [](UserGameData& data) { data.MonstersData->EnergyPoints = 50.6; });
    player.Enter();
    AppViewModel::Forms()->Open(New<GeneralsCenterState>(GeneralCenterCategory::Skill));
    player.Tap("Pages/Collection/Content/Skills/All/Generals/1");
    player.Tap("Pages/Collection/Content/Skills/Item/Buttons/BuyAndUse");
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
    player.Await("GeneralSkillLevelUpPopup/Box");
    player.TakePicture("GeneralSkill");
    AppViewModel::Popups()->Close(PopupType::GeneralSkillLevelUpPopup);

    AppViewModel::Forms()->Open(New<GeneralsCenterState>(GeneralCenterCategory::Monster));
    player.Await("Pages/Monsters/Content/Items/0/Send");
    const auto energy = player.Read("Pages/Monsters");
    // From 50.6 to 51 points, 0.4 are missing. At 10 per hour that takes 0.04 hours, or 2 minutes
    // and 24 seconds. The text therefore starts with 2m and changes to 1m if the steps before took
    // longer than 24 seconds, so both are accepted.
    EXPECT_TRUE(energy.find(" 1m ") != energy.npos || energy.find(" 2m ") != energy.npos) << energy;
    player.Tap("Pages/Monsters/Content/Items/0/Send");
    // The skill is awaited with its value, so the general is chosen only when his row is filled.
    player.Await([&] { return player.Tells("SendGeneralSelectForm/Window/Content/Generals/1/Skill", "Attack 65"); });
    player.Tap("SendGeneralSelectForm/Window/Content/Generals/1");
    player.Await("SendGeneralSelectForm/Window/Content/Selected");
    player.TakePicture("GeneralAgainstMonster");
    player.Tap("SendGeneralSelectForm/Window/Footer/Attack");
    player.Await("CommandCenter");

    // If a general is on a march, the game offers to help the player to get the general back.
    AppViewModel::Forms()->Open(FormType::GeneralsCenterForm);
    const char* away = "Pages/Collection/Content/Info/All/Generals/2";
    player.Await([&] { return player.Tells(away, "On the march"); });
    // The first tap only selects the general, which shows his name. The second tap on the same
    // card brings up the offer, and the test declines it to leave him on his march.
    player.Tap(away);
    player.Await("Pages/Collection/Content/Info/Selected/Who/Facts/Name", "Major Storm ★");
    player.Tap(away);
    player.Await("AlertPopup/Box/Answers/First");
    player.Tap("AlertPopup/Box/Answers/Second");

    // A revived general still has to return home.
    player.server.Post("give", R"({"Topazes": 100})");
    // The march needs time to reach the monster and to end in the death of the general, so the
    // clock jumps ahead instead of waiting.
    player.clock->Advance(TimeSpan::FromMinutes(11));
    int64_t fallen = 0;
    // Besides answering, this remembers the id of the dead general for the steps below. The id
    // stays as it is when a later call finds no dead general. The search runs on a copy of the
    // collection, which remains usable after the read access has ended.
    const auto isOneDead = [&] {
        const auto all = AppModel::ReadUser().Generals().GeneralsCollection().Clone();
        const auto general = all.FirstOrDefault(&UserGeneralInfo::IsDead);
        if (general) fallen = general->Id;
        return general != nullptr;
    };
    player.Await(isOneDead);
    // The action asks for an available general, but this one is dead. The callback must therefore
    // not run, and the popup for a busy general must open instead.
    GeneralsHelper::ValidateGeneralState(
        fallen, [] { ADD_FAILURE() << "The general must be dead"; }, {}, {GeneralState::Available});
    player.Tap("GeneralBusyPopup/Box/Revive");
    player.Tap("GeneralReviveBoostForm/Window/Footer/Now");
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
    player.Await("AlertPopup/Box/Message", "This general is on the way back.");
    // The message alone could also come from a general who was never revived, so the data must
    // confirm that none is dead.
    EXPECT_FALSE(isOneDead());
}

TEST(GeneralsScreensTest, APlayerWithoutGeneralsIsLedToTheScrolls) {
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) {
        // Both lists are emptied, so that no active general remains who is missing from the
        // collection.
        data.GeneralsData->GeneralCollection.Clear();
        data.GeneralsData->CurrentActiveGenerals.Clear();
    });
    player.Enter();
    AppViewModel::Forms()->Open(FormType::GeneralsCenterForm);
    player.Await("Pages/Collection/Content/Info/All/Empty/Way");
    // Without generals there is nothing to make room for, so the page offers the way to the
    // scrolls instead of more slots.
    EXPECT_FALSE(player.Shows("Pages/Collection/Content/Info/All/Extend"));
    player.TakePicture("GeneralsNone");
    player.Tap("Pages/Collection/Content/Info/All/Empty/Way");
    player.Await("Pages/Summon/Content/Groups/0/Items/2");
}

TEST(GeneralsScreensTest, ThePlayerBuysRoomForMore) {
    ScreenPlayer player;
    player.Enter();
    AppViewModel::Forms()->Open(FormType::GeneralsCenterForm);
    player.Tap("GeneralsCenterForm/Tabs/Dislocations");
    const char* room = "Pages/Dislocations/Content/All/Free";
    // The number of free slots is followed through the whole test: 2 at the start, 4 after buying
    // two more, and 5 after a general has been used up.
    player.Await(room, "Free slots: 2");
    player.Tap("Pages/Dislocations/Content/All/Extend");
    player.Tap("SlotsUnlockPopup/Box/Answers/Ok");
    player.Await(room, "Free slots: 4");

    // A general awakens by using up another general of the same type.
    player.Tap("GeneralsCenterForm/Tabs/Collection");
    player.Tap("Pages/Collection/Content/Kinds/Awake");
    player.Tap("Pages/Collection/Content/Awake/All/Generals/0");
    // The second general is the one that is used up. He disappears from the collection and so
    // leaves his slot free.
    player.Tap("Pages/Collection/Content/Awake/All/Generals/1");
    player.Tap("Pages/Collection/Content/Awake/After/Improve");
    player.Tap("AlertPopup/Box/Answers/First");
    player.Tap("GeneralsActivityPopup/Box/Ok");
    player.Tap("GeneralsCenterForm/Tabs/Dislocations");
    player.Await(room, "Free slots: 5");
}

TEST(GeneralsScreensTest, ADeadGeneralComesBackSoonerWithItems) {
    ScreenPlayer player;
    constexpr int64_t General = 2, Other = 3;
    Prepare(player, [&](UserGameData& data) {
        for (const auto& general : data.GeneralsData->GeneralCollection) {
            // The general with id 1 stays alive. The others died one hour ago and stay dead for
            // three more hours.
            if (general->Id == 1) continue;
            general->DeadFrom = data.NormalizationTime - TimeSpan::FromHours(1);
            general->DeadUntil = data.NormalizationTime + TimeSpan::FromHours(3);
        }
        // One item of four hours covers the three hours that are left, so a single use revives the
        // first general. As there is only one, the second general has to be paid for with topazes.
        data.BlackMarketData->BoxesItems[static_cast<int32_t>(BlackMarketItemId::GeneralsReviveBoost4H)]->Count = 1;
        data.Account->Resources->Topazes = 100;
    });
    player.Enter();
    // The popup for a new level can't heal the general, because the popup for healing would open behind it.
    AppViewModel::Popups()->Open(New<GeneralActivityState>(General, GeneralInfoState::Feeding));
    player.Await("GeneralsActivityPopup/Box/General/Skills");
    // The skills were awaited first, so the button is really missing and not just late.
    EXPECT_FALSE(player.Shows("GeneralsActivityPopup/Box/General/Revive"));
    player.Tap("GeneralsActivityPopup/Box/Ok");

    // No action waits for this general, so nothing is passed to continue with after his revival.
    AppViewModel::Popups()->Open(New<GeneralBusyState>(General, nullptr));
    player.Tap("GeneralBusyPopup/Box/Revive");
    player.Await("GeneralReviveBoostForm/Window/Content/Items/0");
    player.TakePicture("GeneralRevival");
    player.Tap("GeneralReviveBoostForm/Window/Content/Items/0/Use");
    // The item must change the player's data, and the form must then close without another tap.
    player.Await([] { return !AppModel::ReadUser().Generals().Get(General)->IsDead(); });
    player.AwaitGone("GeneralReviveBoostForm");

    // A player without items pays topazes. Then the game continues with the action that needs the general.
    int continued = 0;
    // The calls are counted rather than noted with a flag, because continuing twice would repeat
    // the player's action.
    AppViewModel::Popups()->Open(New<GeneralBusyState>(Other, [&] { ++continued; }));
    player.Tap("GeneralBusyPopup/Box/Revive");
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
    player.Await([&] { return continued > 0; });
    // A second call could come some frames after the first, so the test lets time pass before it
    // checks for exactly one.
    ScreenPlayer::PlayFrames(30);
    EXPECT_EQ(continued, 1);

    // The general can also return while the screen is open.
    AppViewModel::Forms()->Open(FormType::GeneralsCenterForm);
    player.Tap("GeneralsCenterForm/Tabs/Dislocations");
    const char* cards = "Pages/Dislocations/Content/All/Generals";
    const auto isDown = [&] { return player.Tells(cards, "Wounded"); };
    player.Await(cards);
    // Two generals have been revived by now, but the page must still show a wounded one. Otherwise
    // the wait after the jump in time would succeed at once.
    player.Await(isDown);
    // The remaining deaths were set to end three hours after the start, so this jump passes their
    // end. The open page has to notice it without being opened again.
    player.server.Post("clock", R"({"Advance": "3h"})");
    player.Await([&] { return !isDown(); });
}

}
}
