/*
 * Tests letters, battle reports, news and the chat in the running app. Each test enters the game
 * with the player of the fixture, posts JSON to the test server or changes the model, and then
 * looks for nodes by their paths. Changes reach the screen some frames later, so tests wait with
 * Await() for what should appear, and often check that something is absent only after such a wait.
 * The player is user 1001, and a report shows the player's side depending on where it names this
 * id. The newest report has index 0 in its list.
 */
#include <gtest/gtest.h>

#include "app/PreparedPlayer.h"
#include "app/ScreenPlayer.h"
#include "core/AppModel.h"
#include "core/settings/LocalSettings.h"
#include "engine/device/Clipboard.h"
#include "engine/input/Input.h"
#include "engine/input/TapGuard.h"
#include "engine/widgets/InputField.h"
#include "engine/widgets/ScrollView.h"
#include "model/alliance/AllianceChatData.h"
#include "model/alliance/AllianceChatWrapper.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/UserAllianceData.h"
#include "model/map/LocationNote.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/messages/AdviserTypeId.h"
#include "model/messages/ChatManager.h"
#include "model/messages/ChatMessage.h"
#include "model/messages/ChatRoom.h"
#include "model/messages/ChatSettingsWrapper.h"
#include "model/messages/GlobalMessage.h"
#include "model/messages/MessageWrapper.h"
#include "model/messages/MessagesRepository.h"
#include "model/messages/UserChatSettings.h"
#include "model/player/UserEditGuard.h"
#include "screens/chat/ChatPopups.h"
#include "screens/chat/ChatRooms.h"
#include "screens/forms/AllianceStates.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/MailStates.h"
#include "screens/scene/MainSceneManager.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "support/FromNames.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {
namespace {

// GoogleTest creates a new fixture for each test, so each one starts with its own ScreenPlayer. A
// test may therefore delete letters, change the latency or quit the game without a cleanup at its
// end.
class MailScreensTest : public testing::Test {
protected:
    // Takes a picture after ten more frames, because a node that was just awaited may exist before
    // the screen around it has come to rest.
    void Look(const char* name) {
        ScreenPlayer::PlayFrames(10);
        player.TakePicture(name);
    }
    ScreenPlayer player;
};

TEST_F(MailScreensTest, ThePlayerReadsAndAnswersALetter) {
    player.Enter();
    AppViewModel::Forms()->Open(FormType::MailForm);
    player.Await("MailForm/Pages/Letters/Content/Letters/Dialogs/0");
    Look("MailLetters");
    player.Tap("MailForm/Pages/Letters/Content/Letters/Dialogs/0");
    player.Await("MailDialogForm/Window/Content/Letters/0");
    player.Type("MailDialogForm/Answer/Text", "Until noon.");
    ScreenPlayer::PressBack();  // The back key only ends typing.
    ScreenPlayer::PlayFrames(3);
    player.Tap("MailDialogForm/Answer/Send");
    player.Await("MailDialogForm/Window/Content/Letters/1");
    Look("MailDialog");
    // A tap on a letter copies it. The notification tells that this has happened, so the clipboard
    // is read only after it. The check compares just the end of the text, which leaves room for
    // something in front of the letter.
    player.Tap("MailDialogForm/Window/Content/Letters/1");
    player.Await([&] { return player.Shows("TopNotificationPopup/Banner/Line/Text", "Copied"); });
    EXPECT_TRUE(Clipboard::Text().EndsWith("Until noon.")) << Clipboard::Text().View();
    AppViewModel::Forms()->OpenPrevious();
    player.Await("MailForm/Pages/Letters/Content/Letters/Dialogs/1/Room/Own", "You:");
    Look("MailLettersAnswered");
    // The player deletes the conversation in the list.
    const auto hasConversation = [] { return AppModel::ReadUser().Messages().Repository().GetDialog(1003) != nullptr; };
    player.Tap("MailForm/Pages/Letters/Footer/Edit");
    const std::string remove = "MailForm/Pages/Letters/Content/Letters/Dialogs/1/Room/Delete";
    // The question is asked twice. The second answer means no and must leave the conversation in
    // the repository, which also keeps the path in "remove" valid for the next tap. The first
    // answer means yes.
    player.Tap(remove);
    player.Await("AlertPopup/Box/Message", "Delete your whole conversation with Colonel Varga?");
    player.Tap("AlertPopup/Box/Answers/Second");
    player.AwaitGone("AlertPopup");
    EXPECT_TRUE(hasConversation());
    player.Tap(remove);
    player.Tap("AlertPopup/Box/Answers/First");
    // Here the test waits instead of checking at once, because the conversation needn't be gone
    // from the model in the moment of the tap.
    player.Await([&] { return !hasConversation(); });
}

TEST_F(MailScreensTest, WhoIsUnknownHasHisNameAsSoonAsItComes) {
    player.Enter();
    // There is no note about user 7777 yet, so the title shows question marks. The note arrives
    // while the form is open, and the form must then replace the name by itself, without being
    // opened again.
    AppViewModel::Forms()->Open(New<MailDialogState>(7777));
    player.Await("MailDialogForm/Top/Player/Name", "???");
    const auto note = New<UserNote>();
    note->Id = 7777;
    note->SectorName = "Late Harbour";
    AppModel::UserNotes().Update(List<Ref<UserNote>>{note});
    player.Await("MailDialogForm/Top/Player/Name", "Late Harbour");
}

TEST_F(MailScreensTest, EachTabHasItsReports) {
    player.Enter();
    // The player attacks and wins. The generals have elements 3 and 2, and the checks of the bonus
    // below expect one for the player's general and none for the opponent's. The four messages
    // posted afterwards belong to other tabs, so this report is still entry 0 of the battle tab.
    player.server.Post(
        "mail",
        R"({"TypeId": "BattleResult", "BattleResult": {"SectorUserId": 1002, "AttackerUserId": 1001,
        "DefenderUserId": 1002, "AttackerTroopsOrder": 2, "AttackerWon": true, "TroopsInitial":
        {"CountByType": {"InfantryUnit3": 30}}, "TroopsLosses": {"CountByType": {"InfantryUnit3": 5}},
        "OpponentTroopsInitial": {"CountByType": {"InfantryUnit3": 12}}, "OpponentTroopsLosses":
        {"CountByType": {"InfantryUnit3": 12}}, "RobberyResult": {"Resources": {"Money": 5000}},
        "AttackerElement": 3, "GeneralsInitial": [{"Id": 4, "TypeId": 1001, "Rarity": 1, "Element": 3, "Rank": 1,
        "Level": 1}], "DefenderElement": 2, "OpponentGeneralsInitial": [{"Id": 1, "TypeId": 2001, "Rarity": 1,
        "Element": 2, "Rank": 1, "Level": 1}]}})");
    player.server.Post("mail", R"({"TypeId": "AllianceMemberAdded", "ChangedUserId": 1002, "AllianceId": 501})");
    player.server.Post("mail", R"({"TypeId": "ResourcesArrived", "UserIdFrom": 1002,
        "Resources": {"Money": 25200, "Uranium": 25200, "Titanite": 25200}})");
    player.server.Post("mail", R"({"TypeId": "TechnologyResearched", "TechnologyId": 1060, "TechnologyLevel": 1})");
    player.server.Post("mail", R"({"TypeId": "AllianceCityUpgradeStart", "UserIdFrom": 0,
        "AllianceCityMessageInfo": {"UserInitiator": 1002, "CityLevel": 3}})");
    // The report about a victory opens by itself.
    player.Await("BattleResultForm");
    // The popup that asks for a rating must wait until the player is done. The test covers the
    // report with the shop, goes back to the report and then closes it. The popup may appear only
    // after this last step.
    AppViewModel::Forms()->Open(FormType::UnitShopForm);
    const auto expectNoRating = [this](const char* when) {
        int32_t frames = 0;
        // This condition doesn't look at the screen. It becomes true on its 301st call and so
        // serves as a timer: to show that a popup stays away, the game must first have had time to
        // open it.
        player.Await([&] { return ++frames > 300; });
        EXPECT_FALSE(player.Shows("AppRatePopup")) << when;
    };
    expectNoRating("while the player does something else");
    AppViewModel::Forms()->OpenPrevious();
    player.Await("BattleResultForm");
    expectNoRating("while the player reads the report");
    AppViewModel::Forms()->Close();
    player.Await("AppRatePopup");
    AppViewModel::Alerts()->Close(PopupType::AppRatePopup);  // Closes the popup like the back key.
    player.AwaitGone("AppRatePopup");
    // Leaving the popup without an answer counts as a refusal, so the counter in the local
    // settings has gone up to 1.
    EXPECT_EQ(LocalSettings().GetInt("SupportManager.RateMeNegativeDialogResultsCount"), 1);
    AppViewModel::Forms()->Close();
    AppViewModel::Forms()->Open(New<MailState>(MailTab::VantrelReports));
    player.Await("MailForm/Pages/Battles/Content/Common/List/0");
    Look("MailBattles");
    player.Tap("MailForm/Pages/Battles/Footer/Edit");
    player.Await("MailForm/Pages/Battles/Content/Common/DeleteAll");
    ScreenPlayer::PressBack();  // The back key only ends the deletion mode.
    player.AwaitGone("MailForm/Pages/Battles/Content/Common/DeleteAll");
    player.Tap("MailForm/Pages/Battles/Content/Common/List/0");
    player.Await("BattleResultForm/Window/Content/Battle/Duel/Armies/Own/Troops/List/0");
    EXPECT_TRUE(player.Shows("BattleResultForm/Window/Content/Battle/Duel/Armies/Own/General/Texts/Bonus"));
    EXPECT_FALSE(player.Shows("BattleResultForm/Window/Content/Battle/Duel/Armies/Opponent/General/Texts/Bonus"));
    Look("BattleResult");
    // The next report begins at its top, too.
    const auto page = SceneNode::Find("BattleResultForm/Window/Content")->GetInParents<ScrollView>();
    // Scrolls away from the top, where y is 1, to y = 0. Without this, the check below would pass
    // even if the next report kept the old position. The same "page" is used after the change, so
    // the form must keep its scroll view when it shows another report. The limit of 0.99 leaves
    // room for rounding.
    page->SetNormalizedPosition({0, 0});
    player.Tap("BattleResultForm/Window/Footer/Ways/Older");
    player.Await([&] { return page->NormalizedPosition().y > 0.99f; });
    AppViewModel::Forms()->OpenPrevious();  // A notification may cover the back button.
    player.Await("MailForm/Tabs/Social");
    for (const char* tab : {"Social", "Science", "News"}) {
        // The name of the tab is used for the path and for the picture, so "Social" leads to
        // "MailForm/Tabs/Social" and "MailSocial".
        player.Tap(std::string("MailForm/Tabs/") + tab);
        Look((std::string("Mail") + tab).c_str());
    }
    player.Tap("MailForm/Tabs/Letters");
    // This text comes from the last message posted above: UserInitiator 1002 gives the name and
    // CityLevel 3 gives the level. It is shown among the letters, not in one of the tabs for
    // reports.
    player.Await([&] {
        return player.Tells("MailForm/Pages/Letters", "Major Okafor started upgrading the alliance city to level 3.");
    });
}

TEST_F(MailScreensTest, TheNextNewsAreThoseBelow) {
    player.Enter();
    auto news = List<Ref<GlobalMessage>>::New();
    // The ids are added in the order 2, 1, 3, and the form is expected to show 1, 3, 2. This
    // differs from the order of adding and from sorting by id in either direction, so none of
    // these simple orders could pass the test.
    for (const auto& [id, title] : {std::pair(2, "Middle"), std::pair(1, "Old"), std::pair(3, "New")}) {
        news.Add(New<GlobalMessage>());
        news[news.Count() - 1]->Id = id;
        news[news.Count() - 1]->Header = New<LocalizedText>(title);
        // This text is longer than the screen.
        news[news.Count() - 1]->Text = New<LocalizedText>(String(std::string(60, '\n')));
    }
    AppModel::EditUser().Messages().SetGlobalMessages(news);
    AppViewModel::Forms()->Open(New<MailState>(MailTab::News));
    player.Tap("MailForm/Pages/News/Content/News/List/0");
    const std::string page = "NewsForm/Window/Content/";
    // Unread news come first, and keep their place while the player reads them.
    for (const char* title : {"Old", "New", "Middle"}) {
        player.Await([&] { return player.Tells("NewsForm/Window", title); });
        // "Middle" is the last title and the only one with an M at its start. There is no next
        // button on that page, so a tap would find nothing.
        if (*title != 'M') player.Tap(page + "Turn/Next");
    }
    EXPECT_FALSE(player.Shows(page + "Turn/Next"));
    // One step back from "Middle" must lead to "New", which shows that both buttons follow the
    // same order.
    player.Tap(page + "Turn/Previous");
    player.Await(page + "Title", "New");
}

TEST_F(MailScreensTest, AReportTellsWhatTheScoutsSawAndWhoCameToHelp) {
    player.Enter();
    // The scouting report is posted first and the reinforcement second, so they become entries 1
    // and 0 of the list. The large amounts of eight resources show whether long numbers have
    // enough room. The level 3 in the tiers of user 1002 is the rank that the report has to name.
    player.server.Post("mail",
                       R"({"TypeId": "BattleResult", "BattleResult": {"SectorUserId": 1002, "AttackerUserId": 1001,
        "DefenderUserId": 1002, "AttackerTroopsOrder": 4, "AttackerWon": true, "TroopsInitial":
        {"CountByType": {"InfantryUnit2": 30}}, "TroopsLosses": {"CountByType": {"InfantryUnit2": 1}},
        "IntelligenceResult": {"Troops": {"CountByType": {"InfantryUnit1": 40, "ArmouredUnit2": 12}},
        "Resources": {"Money": 12345678, "Uranium": 12345678, "Titanite": 12345678, "GoldMoney": 98765, "Biochips": 98765,
        "BlackCrystals": 98765, "ConstructionItems": 98765, "Topazes": 98765}, "Unprotected": {"Money": 5000}},
        "DefenderTroopsTiersInfosByUser": {"1002": [{"TierId": 1, "Level": 3}]}}})");
    player.server.Post(
        "mail",
        R"({"TypeId": "ReinforcementArrived", "UserIdFrom": 1002, "Troops": {"CountByType": {"InfantryUnit1": 40}}})");
    AppViewModel::Forms()->Open(New<MailState>(MailTab::VantrelReports));
    for (const char* report : {"1", "0"}) {
        player.Await("MailForm/Pages/Battles/Content/Common/List/8");  // The list also contains older reports.
        // The wait for entry 8 matters for this tap. One new report fills the list up to entry 7
        // and two fill it up to entry 8, so both must have arrived. Otherwise index 0 or 1 could
        // mean an older report.
        player.Tap(std::string("MailForm/Pages/Battles/Content/Common/List/") + report);
        player.Await("BattleResultForm/Window/Content");
        Look(*report == '1' ? "BattleRecon" : "BattleReinforcement");
        const std::string recon = "BattleResultForm/Window/Content/Battle/Recon";
        // In German, the rank of troops and the rank of an alliance have different names. So this needs the key.
        const auto rank = std::string(Localized("forms-unitInfo-rank")) + " 3";
        // Comparing with the index checks both reports with the same lines: the scouting report
        // must have these nodes, and the reinforcement must not. Tells() is asked only if the part
        // about scouting is shown, as the reinforcement has no such part.
        EXPECT_EQ(player.Shows(recon) && player.Tells(recon, rank), *report == '1');
        EXPECT_EQ(player.Shows("Report/Result/Ribbon/Title", "Scouting report"), *report == '1');
        EXPECT_FALSE(player.Shows("Report/Result/Victory"));
        AppViewModel::Forms()->OpenPrevious();  // A notification may cover the back button.
    }
}

TEST_F(MailScreensTest, AScoutedPlayerSeesTheRanksOfTheirOwnTroops) {
    player.Enter();
    // Both sides have ranks here, level 5 for the attacker 1002 and level 3 for the player as the
    // defender. The player's own troops were seen, so the report must say 3. A mix-up of the two
    // sides would give 5.
    player.server.Post("mail",
                       R"({"TypeId": "BattleResult", "BattleResult": {"SectorUserId": 1001, "AttackerUserId": 1002,
        "DefenderUserId": 1001, "AttackerTroopsOrder": 4, "AttackerWon": true,
        "IntelligenceResult": {"Troops": {"CountByType": {"InfantryUnit1": 40}}, "Resources": {"Money": 5000}},
        "AttackerTroopsTiersInfosByUser": {"1002": [{"TierId": 1, "Level": 5}]},
        "DefenderTroopsTiersInfosByUser": {"1001": [{"TierId": 1, "Level": 3}]}}})");
    AppViewModel::Forms()->Open(New<MailState>(MailTab::VantrelReports));
    player.Await("MailForm/Pages/Battles/Content/Common/List/7");  // with the older ones
    player.Tap("MailForm/Pages/Battles/Content/Common/List/0");
    player.Await("BattleResultForm/Window/Content/Battle/Recon");
    EXPECT_TRUE(player.Tells("BattleResultForm/Window/Content/Battle/Recon",
                             std::string(Localized("forms-unitInfo-rank")) + " 3"));
}

TEST_F(MailScreensTest, WhatTheEnemyTookIsNoGain) {
    player.Enter();
    player.server.Post("mail",
                       R"({"TypeId": "BattleResult", "BattleResult": {"SectorUserId": 1001, "AttackerUserId": 1003,
        "DefenderUserId": 1001, "AttackerTroopsOrder": 2, "AttackerWon": true,
        "RobberyResult": {"Resources": {"Money": 5000}}}})");
    // The player is the defender, so the 5000 money must be listed as robbed. Waiting for this
    // part first makes sure that the report is built when the test looks for the spoils.
    player.Await("BattleResultForm/Window/Content/Report/Robbed/Amounts/Money");
    player.AwaitGone("BattleResultForm/Window/Content/Report/Spoils");
}

/// The list shows only the player's own troops, so a text tells what happened to those of the allies.
TEST_F(MailScreensTest, ADefenderReadsHowManyAlliedTroopsFell) {
    player.Enter();
    const std::string side = "BattleResultForm/Window/Content/Battle/Duel/Armies/Own/";
    // Posts a report about a defence, with JSON for the player's own troops and for the whole
    // friendly side. The two parts are inserted between commas, so neither may begin or end with
    // one.
    const auto defend = [&](const std::string& own, const std::string& whole) {
        // Closes the previous report first. It has the same paths, so the wait below could
        // otherwise find the old nodes and the checks would read an outdated report.
        AppViewModel::Forms()->Close();
        player.server.Post("mail", R"({"TypeId": "BattleResult", "BattleResult": {"SectorUserId": 1001,
            "AttackerUserId": 1003, "DefenderUserId": 1001, "AttackerTroopsOrder": 1, "AttackerWon": true, )" +
                                       own + ", " + whole + R"(, "OpponentTroopsInitial": {"CountByType": {"1": 900}},
            "OpponentTroopsLosses": {"CountByType": {"1": 20}}}})");
        player.Await(side + "Troops");  // The report opens by itself.
    };
    // These numbers include the player's own troops. The allies' share is what remains after
    // subtracting them.
    const std::string everybody = R"("FriendlyTroopsInitial": {"CountByType": {"1": 12050}},
        "FriendlyTroopsLosses": {"CountByType": {"1": 12030}})";
    defend(R"("TroopsInitial": {"CountByType": {"1": 50}}, "TroopsLosses": {"CountByType": {"1": 30}})", everybody);
    // The allies had 12050 - 50 = 12000 troops and lost 12030 - 30 = 12000. The whole numbers
    // differ from each other, so a report that forgot to subtract would show 12,050 and 12,030.
    // The last gap in the text is a no-break space, which an ordinary space wouldn't match.
    player.Await(side + "Allies", "Allied troops: 12,000, fallen:\u00a012,000");
    Look("BattleAllies");
    // The friendly side is the same as before, but the player had no troops in it. The empty list
    // then needs a text that differs from the one for a battle without any friendly troops, which
    // the next call checks.
    defend(R"("TroopsInitial": {}, "TroopsLosses": {})", everybody);
    player.Await(side + "Troops/Empty", "None of your own troops took part.");
    Look("BattleOnlyAllies");
    defend(R"("TroopsInitial": {}, "TroopsLosses": {})", R"("FriendlyTroopsInitial": {}, "FriendlyTroopsLosses": {})");
    player.Await(side + "Troops/Empty", "No troops took part.");
    EXPECT_FALSE(player.Shows(side + "Allies"));
}

TEST_F(MailScreensTest, ReportsTellOfShieldsAndWhatMonstersLeft) {
    player.Enter();
    // The defender has the effects 1, 4 and 2, and the report is expected to name the base shield.
    // In the second report effect 2 stands alone and gives the anti-scout shield. So the test also
    // covers which one of several effects gets the title.
    player.server.Post("mail",
                       R"({"TypeId": "BattleResult", "BattleResult": {"SectorUserId": 1002, "AttackerUserId": 1001,
        "DefenderUserId": 1002, "AttackerTroopsOrder": 6, "AttackerWon": false, "DefenderEffectsByUserId":
        {"1002": [{"TypeId": 1}, {"TypeId": 4}, {"TypeId": 2}]}}})");
    player.Await("BattleResultForm/Window/Content/Shield/Head");  // The report opens by itself.
    player.Await([&] { return player.Shows("BattleResultForm/Window/Content/Shield/Head/Title", "Base shield"); });
    Look("BattleShield");
    // The hint offers to remember the opponent. Once the player has saved the contact, the open
    // report must drop the hint without being opened again.
    player.Tap("BattleResultForm/Window/Content/Hint/Ways/Remember");
    player.Tap("UserContactsChangePopup/Box/Answers/Save");
    player.AwaitGone("BattleResultForm/Window/Content/Hint");
    // The report offers the player such a shield, but only if it is for sale.
    EXPECT_TRUE(player.Shows("BattleResultForm/Window/Content/Shield/Ways/Get"));
    player.server.Post("mail",
                       R"({"TypeId": "BattleResult", "BattleResult": {"SectorUserId": 1002, "AttackerUserId": 1001,
        "DefenderUserId": 1002, "AttackerTroopsOrder": 4, "AttackerWon": false, "DefenderEffectsByUserId":
        {"1002": [{"TypeId": 2}]}}})");
    // The first report may still be open here, so the test goes through the list to get the new
    // one, which is entry 0.
    AppViewModel::Forms()->Open(New<MailState>(MailTab::VantrelReports));
    player.Await("MailForm/Pages/Battles/Content/Common/List/8");  // with the older ones
    player.Tap("MailForm/Pages/Battles/Content/Common/List/0");
    player.Await("BattleResultForm/Window/Content/Shield/Head/Title", "Anti-scout shield");
    EXPECT_FALSE(player.Shows("BattleResultForm/Window/Content/Shield/Ways/Get"));
    // This report has a monster result and no defender. It belongs to the monsters and not to the
    // common reports, although both are on the page for battles.
    player.server.Post("mail",
                       R"({"TypeId": "BattleResult", "BattleResult": {"AttackerUserId": 1001, "AttackerTroopsOrder": 1,
        "AttackerWon": true, "MonsterResult": {"General": {"TypeId": 1001}, "IsCrit": true, "MonsterId": 1,
        "MonsterType": 1, "MonsterLevel": 1, "MonsterHpInitial": 1000, "MonsterHpLeft": 200,
        "Reward": {"ExperienceGained": 50, "EnergyPoints": 20}}}})");
    AppViewModel::Forms()->Close();
    AppViewModel::Forms()->Open(New<MailState>(MailTab::VantrelReports));
    player.Await("MailForm/Pages/Battles/Content/Common/List/0");
    EXPECT_FALSE(player.Shows("MailForm/Pages/Battles/Footer/ReadAll")) << "All of these reports are read";
    // The monster report is unread, yet the button for reading everything is missing until now. It
    // depends on the chosen kind, so it has to appear after this tap.
    player.Tap("MailForm/Pages/Battles/Content/Kinds/Monsters");
    player.Await("MailForm/Pages/Battles/Content/Monsters/List/0/Gains/Points");
    player.Await("MailForm/Pages/Battles/Footer/ReadAll");
    Look("MailMonsters");
    player.Tap("MailForm/Pages/Battles/Footer/Edit");
    const char* button = "MailForm/Pages/Battles/Content/Monsters/List/0/Room/Delete";
    player.Tap(button);
    // Entry 1 disappears because the list has become shorter. The remaining report moves up to
    // entry 0, and its delete button is now where the player has just tapped.
    player.AwaitGone("MailForm/Pages/Battles/Content/Monsters/List/1");
    EXPECT_TRUE(TapGuard::Ignores(ScreenPlayer::PlaceOf(button))) << "A double tap would also delete the next report";
    // Reports the second tap of a double tap directly as touches at the same place. The report
    // that moved up must survive it, and the guard must have ended 15 frames later even though a
    // tap fell into its time.
    Input::ReportTouch(0, TouchPhase::Began, ScreenPlayer::PlaceOf(button));
    Input::ReportTouch(0, TouchPhase::Ended, ScreenPlayer::PlaceOf(button));
    ScreenPlayer::PlayFrames(15);
    EXPECT_FALSE(TapGuard::Ignores(ScreenPlayer::PlaceOf(button))) << "The player can't delete several reports quickly";
}

TEST_F(MailScreensTest, AReportStillTellsWhoFoughtForARaidLocationThatIsGone) {
    player.Enter();
    // The attacked place has the id 999, which is also given as the defender, and the client has
    // no location for it. The report therefore has only its own data: SectorTypeId for the words
    // about a raid location and AttackerUserId for the player's name.
    player.server.Post("mail",
                       R"({"TypeId": "BattleResult", "BattleResult": {"SectorUserId": 999, "SectorTypeId": 1,
        "AttackerUserId": 1001, "DefenderUserId": 999, "AttackerTroopsOrder": 2, "AttackerWon": true}})");
    player.Await("BattleResultForm/Window/Content/Battle/Duel/Players/Own");  // The report opens by itself.
    player.Await([&] { return player.Tells("BattleResultForm/Window/Content/Battle/Duel/Players/Own", "Fort Reyes"); });
    player.Await([&] { return player.Tells("BattleResultForm", "a raid location"); });
}

TEST_F(MailScreensTest, APlayerWhoWatchesTheMarchesSeesTheReportOfTheBattle) {
    player.Enter();
    // The player has defended a raid location.
    const auto fight = [this] {
        // Returns without waiting for the client, because the callers expect different results: a
        // report that opens, a message that arrives silently, or a notification.
        player.server.Post("mail",
                           R"({"TypeId": "BattleResult", "BattleResult": {"SectorUserId": 999, "SectorTypeId": 1,
        "AttackerUserId": 999, "DefenderUserId": 1001, "AttackerTroopsOrder": 1, "AttackerWon": false}})");
    };
    const auto open = [](CommandCenterTab tab) { AppViewModel::Forms()->Open(New<CommandCenterState>(tab)); };
    open(CommandCenterTab::MovingUnits);
    player.Await("CommandCenter/Pages/Marches");
    fight();
    player.Await("BattleResultForm/Window/Content/Battle/Duel/Players/Own");
    AppViewModel::Forms()->OpenPrevious();
    player.Await("CommandCenter/Pages/Marches");

    // No report opens while the player touches the screen. It opens after the player has closed the list of marches.
    const auto countMessages = [] { return AppModel::ReadUser().Messages().Repository().Messages().Count(); };
    // The count tells that the report has reached the client. Without it, a missing form could
    // just mean that the message is still on its way, and the check below would prove nothing.
    const auto before = countMessages();
    ScreenPlayer::PlayFrames(30);  // Waits, because reports open at once after a screen was closed.
    // The touch begins and isn't ended, so the finger stays on the screen while the report comes
    // in.
    Input::ReportTouch(0, TouchPhase::Began, {});
    fight();
    player.Await([&] { return countMessages() > before; });
    ScreenPlayer::PlayFrames(10);
    EXPECT_FALSE(player.Shows("BattleResultForm"));
    // Cancelled lifts the finger without completing a tap, so nothing below it is pressed.
    // Afterwards only the list of marches keeps the report back, until the next line closes it.
    Input::ReportTouch(0, TouchPhase::Cancelled, {});
    AppViewModel::Forms()->Close();
    player.Await("BattleResultForm/Window/Content/Battle/Duel/Players/Own");

    // On other tabs, the report doesn't open by itself. The player only gets a notification.
    open(CommandCenterTab::Info);
    player.AwaitGone("CommandCenter/Pages/Marches");
    fight();
    // The notification shows that the client has handled the report. Only then does it mean
    // something that the form isn't shown.
    player.Await("TopNotificationPopup");
    EXPECT_FALSE(player.Shows("BattleResultForm"));
}

TEST_F(MailScreensTest, WhoWasBeatenAtAMineGoesThereAgain) {
    player.Enter();
    // The report names the mine by the negative id -7777, while the notes below have the positive
    // id 7777. The client has to change the sign to find the mine.
    player.server.Post("mail",
                       R"({"TypeId": "BattleResult", "BattleResult": {"SectorUserId": -7777, "AttackerUserId": 1001,
        "DefenderUserId": 1002, "AttackerTroopsOrder": 1, "AttackerWon": false, "TroopsInitial":
        {"CountByType": {"InfantryUnit3": 30}}, "TroopsLosses": {"CountByType": {"InfantryUnit3": 5}}}})");
    player.Await("BattleResultForm");  // The report opens by itself.
    // Closes the report and opens it again from the list, so that it is built from the notes as
    // they are now. The test calls this for three cases: no note about the mine, a mine held by
    // user 1003 and a mine held by the player. Only the second case offers the button for sending
    // troops.
    const auto open = [&] {
        AppViewModel::Forms()->Close();
        AppViewModel::Forms()->Open(New<MailState>(MailTab::VantrelReports));
        player.Tap("MailForm/Pages/Battles/Content/Common/List/0");
        player.Await("BattleResultForm/Window/Content/Battle/Duel/Armies/Own/Troops/List/0");
    };
    const auto getPlaceOfOlder = [] {
        // The place is compared exactly later, so the layout needs some frames to settle before it
        // is measured.
        ScreenPlayer::PlayFrames(30);
        return ScreenPlayer::PlaceOf("BattleResultForm/Window/Footer/Ways/Older");
    };
    open();
    // The client doesn't know the position of the mine.
    EXPECT_FALSE(player.Shows("BattleResultForm/Window/Footer/Send"));
    const auto placeOfOlder = getPlaceOfOlder();
    // This note tells the client about the mine and names user 1003 as its holder. Now there is
    // somebody to attack, though not the defender from the report.
    AppModel::LocationNotes().Update(
        FromNames<LocationNote>(R"({"Id": 7777, "OccupantUserId": 1003, "MineInfo": {"TypeId": 1}})"));
    open();
    EXPECT_EQ(getPlaceOfOlder(), placeOfOlder) << "The button must not move when another one appears";
    player.Tap("BattleResultForm/Window/Footer/Send");
    player.Await("TroopsSendingForm");
    AppModel::LocationNotes().Update(
        FromNames<LocationNote>(R"({"Id": 7777, "OccupantUserId": 1001, "MineInfo": {"TypeId": 1}})"));
    // The note now names the player as the holder. The report itself is unchanged, so the button
    // must depend on the current note and not on the result of the old battle.
    open();
    EXPECT_FALSE(player.Shows("BattleResultForm/Window/Footer/Send")) << "The player already holds the mine";
}

TEST_F(MailScreensTest, AnOpenReportIsDeletedOnlyAfterAYes) {
    player.Enter();
    player.server.Post("mail",
                       R"({"TypeId": "BattleResult", "BattleResult": {"SectorUserId": 1002, "AttackerUserId": 1001,
        "DefenderUserId": 1002, "AttackerTroopsOrder": 2, "AttackerWon": true}})");
    player.Await("BattleResultForm/Window/Content/Battle/Duel/Players/Own");  // The report opens by itself.
    const auto count = [] { return AppModel::ReadUser().Messages().Repository().Messages().Count(); };
    const auto before = count();
    // A second report arrives while the first is open. It must not take the place of the open one,
    // and it is the unread report that the end of the test needs.
    player.server.Post("mail",
                       R"({"TypeId": "BattleResult", "BattleResult": {"SectorUserId": 1001, "AttackerUserId": 1002,
        "DefenderUserId": 1001, "AttackerTroopsOrder": 4, "AttackerWon": false}})");
    player.Await([&] { return count() == before + 1; });
    player.Tap("BattleResultForm/Window/Footer/Ways/Delete");
    player.Await("AlertPopup/Box/Message", "Delete this report?");
    player.Tap("AlertPopup/Box/Answers/Second");
    player.AwaitGone("AlertPopup");
    EXPECT_TRUE(player.Shows("BattleResultForm"));
    // The second answer means no: the form stays open and both reports are still there.
    EXPECT_EQ(count(), before + 1);
    // Remembers the place now, because the button is gone with the form once the report is
    // deleted.
    const auto bin = ScreenPlayer::PlaceOf("BattleResultForm/Window/Footer/Ways/Delete");
    player.Tap("BattleResultForm/Window/Footer/Ways/Delete");
    player.Tap("AlertPopup/Box/Answers/First");
    // After the deletion, the player is back in the list. The button for reading everything is
    // there because the second report is still unread, and the count shows that only the open
    // report was removed.
    player.Await("MailForm/Pages/Battles/Footer/ReadAll");
    EXPECT_EQ(count(), before);
    // Players who delete several reports may tap at the same place again. This must not mark the others as read.
    ScreenPlayer::TapAt(bin);
    // The remembered place now belongs to the button for editing. A second tap there starts the
    // deletion mode, which does no harm, and the report stays unread, as the next check shows.
    player.Await("MailForm/Pages/Battles/Footer/Edit/Editing");
    EXPECT_TRUE(player.Shows("MailForm/Pages/Battles/Footer/ReadAll"));
}

TEST_F(MailScreensTest, AReportNamesTheAttackerAsSoonAsHeIsKnown) {
    player.Enter();
    // The client knows nothing about the attacker 7777. The report must open anyway and already
    // show its hint, but it can't offer revenge yet.
    player.server.Post("mail",
                       R"({"TypeId": "BattleResult", "BattleResult": {"SectorUserId": 1001, "AttackerUserId": 7777,
        "DefenderUserId": 1001, "AttackerTroopsOrder": 6, "AttackerWon": true}})");
    player.Await("BattleResultForm/Window/Content/Battle/Duel/Players/Opponent");  // The report opens by itself.
    player.Await("BattleResultForm/Window/Content/Hint");
    EXPECT_FALSE(player.Shows("BattleResultForm/Window/Footer/Send"));
    const auto note = New<UserNote>();
    note->Id = 7777;
    note->SectorName = "Late Harbour";
    // The note arrives while the report is open. Both the name and the button for revenge must
    // appear by themselves, and the hint must stay.
    AppModel::UserNotes().Update(List<Ref<UserNote>>{note});
    player.Await(
        [&] { return player.Tells("BattleResultForm/Window/Content/Battle/Duel/Players/Opponent", "Late Harbour"); });
    player.Await("BattleResultForm/Window/Footer/Send/Caption", "Take revenge");
    EXPECT_TRUE(player.Shows("BattleResultForm/Window/Content/Hint"));
}

TEST_F(MailScreensTest, WhatComesWhileThePlayerIsAskedIsntDeletedWithTheRest) {
    player.Enter();
    const auto count = [] {
        return AppModel::ReadUser().Messages().Repository().GetReportsCount(AdviserTypeId::Scientific);
    };
    // Finishes a technology and waits until its report is in the model. The id is put into the
    // JSON as a number, so the text may contain digits only.
    const auto finish = [&](const char* technology) {
        const auto before = count();
        player.server.Post("mail", R"({"TypeId": "TechnologyResearched", "TechnologyLevel": 1, "TechnologyId": )" +
                                       std::string(technology) + "}");
        player.Await([&] { return count() > before; });
    };
    finish("1060");
    AppViewModel::Forms()->Open(New<MailState>(MailTab::ScientificReports));
    player.Await("MailForm/Pages/Science/Content/Reports/List/0");
    player.Tap("MailForm/Pages/Science/Footer/Edit");
    player.Tap("MailForm/Pages/Science/Content/Reports/DeleteAll");
    player.Await("AlertPopup");
    // The question was asked when only the first report was there. This report comes before the
    // answer, and the yes must not apply to it.
    finish("1062");
    player.Tap("AlertPopup/Box/Answers/First");
    // One report must be left: the two reports are down to the one that came later. The list
    // follows the model with a delay, so the test then waits until its second entry is gone.
    player.Await([&] { return count() == 1; });
    player.AwaitGone("MailForm/Pages/Science/Content/Reports/List/1");
    EXPECT_TRUE(player.Shows("MailForm/Pages/Science/Content/Reports/List/0"));
}

TEST_F(MailScreensTest, WhatThePlayerHasBegunToWriteWaitsForHim) {
    // Changes the data before the player enters, so that the game starts with a leader. The leader
    // later writes a message to the alliance.
    Prepare(player, [](UserGameData& data) { data.AllianceData->RankId = AllianceMemberRankId::Leader; });
    player.Enter();
    // Leaves a draft: types a text and closes the form without sending. It waits until the field
    // is gone, so that later steps don't find the field of the closed form. A screen can be given
    // as a type or as a state.
    const auto write = [&](const ToOpen<FormType>& screen, const char* field, const char* text) {
        AppViewModel::Forms()->Open(screen);
        player.Type(field, text);
        AppViewModel::Forms()->Close();
        player.AwaitGone(field);
    };
    // Needs the field on the screen, as the result of Find() is used without a check. That is why
    // the conditions below ask Shows() before they read the text.
    const auto text = [](const char* field) { return SceneNode::Find(field)->Get<InputField>()->Text(); };
    const char* letter = "MailDialogForm/Answer/Text";
    const char* message = "ChatForm/Bar/Text";
    write(New<MailDialogState>(1002), letter, "Until noon.");
    write(FormType::ChatForm, message, "Who helps?");
    // Each conversation has its own draft. The field for user 1003 must be empty, and the text for
    // user 1002 must come back.
    AppViewModel::Forms()->Open(New<MailDialogState>(1003));
    player.Await(letter);
    EXPECT_EQ(text(letter), "") << "This text was written to another player";
    AppViewModel::Forms()->Open(New<MailDialogState>(1002));
    player.Await([&] { return player.Shows(letter) && text(letter) == "Until noon."; });
    // The player leaves the dialog and returns before the answer. The letter must not be sent twice.
    player.SetLatency(TimeSpan::FromSeconds(3));
    player.Tap("MailDialogForm/Answer/Send");
    AppViewModel::Forms()->Close();
    player.AwaitGone(letter);
    AppViewModel::Forms()->Open(New<MailDialogState>(1002));
    player.Await(letter);
    // With a delay of three seconds, the answer is still missing when the dialog opens again, so
    // the draft is still there. It may be deleted only after the server has confirmed the letter,
    // or a failed letter would be lost. The next line waits for this.
    EXPECT_EQ(text(letter), "Until noon.");
    player.Await([&] { return text(letter) == ""; });
    player.SetLatency(TimeSpan());
    // Ends the game and starts it again to show that the draft of the chat outlives the session.
    // Start() doesn't wait for the main screen by itself here, so the test does.
    player.Quit();
    player.Start();
    player.AwaitScene(SceneId::Main);
    AppViewModel::Forms()->Open(FormType::ChatForm);
    player.Await([&] { return player.Shows(message) && text(message) == "Who helps?"; });
    // The player writes the next message before the answer. The first message must not be sent again.
    player.SetLatency(TimeSpan::FromSeconds(3));
    player.Tap("ChatForm/Bar/Send");
    player.Tap(message);
    Input::ReportText(" Today!");
    // One frame is enough to bring the typed text into the field, and it is far shorter than the
    // delay. So the message is certainly unconfirmed when the text is checked.
    Engine::Frame();
    EXPECT_EQ(text(message), "Who helps? Today!");
    // The confirmation takes only the sent part away: "Who helps? Today!" loses "Who helps?", and
    // the space in front of the rest goes, too. Emptying the whole field would delete what the
    // player has written since.
    player.Await([&] { return text(message) == "Today!"; });
    player.SetLatency({});
    // The server receives the message, but its answers get lost. The player closes the screen. Then a refresh brings
    // the message, and the client must delete the draft.
    const auto loseAnswers = [&](const char* method, const char* field, const char* send,
                                 const ToOpen<FormType>& screen) {
        // Adds the name of the method to failures, because the same checks run for three screens
        // and would otherwise look alike in the output.
        SCOPED_TRACE(method);
        player.server.Post("faults",
                           R"([{"Method": ")" + std::string(method) + R"(", "DropAnswer": true, "Count": 0}])");
        AppViewModel::Forms()->Open(screen);
        // The text on the screen differs from the draft because of the asterisks. So comparing the
        // draft with the visible text wouldn't tell that this message has been sent.
        player.Type(field, "Come at noon, you arse.");  // The list shows asterisks instead of the swear word.
        player.Tap(send);
        player.Await("ErrorPopup/Box/Buttons/0");
        // The form is closed while the error is still shown, so the draft is kept at this point.
        // It has to be empty when the screen opens again.
        AppViewModel::Forms()->Close();
        player.Tap("ErrorPopup/Box/Buttons/0");
        player.AwaitGone(field);
        AppViewModel::Forms()->Open(screen);
        player.Await([&] { return player.Shows(field) && text(field) == ""; });
    };
    loseAnswers("ChatSendMessage", message, "ChatForm/Bar/Send", FormType::ChatForm);
    loseAnswers("Messages.Send", letter, "MailDialogForm/Answer/Send", New<MailDialogState>(1002));
    loseAnswers("Alliance.SendMessage", "AllianceBroadcastMessageForm/Window/Content/Message",
                "AllianceBroadcastMessageForm/Window/Footer/Send",
                New<AllianceBroadcastMessageState>(List{AllianceMemberRankId::Leader}));
}

/// The server allows player names such as "Headquarters" and "System", which look like senders of official messages.
TEST_F(MailScreensTest, MessagesOfTheGameHaveTheirOwnColour) {
    player.Enter();
    const auto colorOf = [](const std::string& node) { return SceneNode::Find(node)->Get<Graphic>()->Color(); };
    MainSceneManager::Scene()->Chat->Select(ChatTab::Global);
    // A player calls himself "System". His line begins like one of the game, so the colour is what
    // tells them apart.
    player.server.Post("chat", R"({"RoomId": "m.2", "UserId": 1002, "UserName": "System", "Text": "Send uranium."})");
    const std::string lines = "Quests/Chat/Pages/0/Lines/";
    player.Await(lines + "1", "System: Send uranium.");
    // Turn the older message into a message of the game.
    const auto messages = ChatRooms::Get(AppModel::ReadUser(), ChatTab::Global)->Messages;
    messages[messages.Count() - 2]->AdministrativeMessage = New<AdministrativeChatMessage>();
    // The message was changed directly in the model, which tells nobody. This event makes the chat
    // draw its lines again.
    AppModel::Chat().OnChatUpdated.Enqueue();
    player.Await([&] { return player.Tells(lines + "0", "System: "); });
    EXPECT_NE(colorOf(lines + "0"), colorOf(lines + "1"));
    // Sender 0 is the game itself and is shown as "Headquarters". The conversation comes first in
    // the list, and the next one gives the colour to compare with.
    player.server.Post("mail", R"({"UserIdFrom": 0, "Text": "Well done, Commander."})");
    AppViewModel::Forms()->Open(FormType::MailForm);
    const std::string dialogs = "MailForm/Pages/Letters/Content/Letters/Dialogs/";
    player.Await(dialogs + "0/Name", "Headquarters");
    EXPECT_NE(colorOf(dialogs + "0"), colorOf(dialogs + "1"));
}

TEST_F(MailScreensTest, PlayersTalkInTheChat) {
    player.Enter();
    const auto countMessages = [] { return ChatRooms::Get(AppModel::ReadUser(), ChatTab::Global)->Messages.Count(); };
    const auto before = countMessages();
    player.server.Post("chat", R"({"RoomId": "m.2", "UserId": 1001, "Text": "Anybody there?"})");
    player.Await([&] { return countMessages() > before; });
    // The message is already in the model. These frames give the chat time to appear, which it
    // must not do for the player's own words.
    ScreenPlayer::PlayFrames(30);
    EXPECT_FALSE(player.Shows("Quests/Chat")) << "Only the player has written";
    player.server.Post("chat", R"({"RoomId": "m.2", "UserId": 1002, "Text": "Hello from the north."})");
    player.Await("Quests/Chat/Pages/0/Lines/0");
    Look("ChatStrip");
    // The alliance's second room is empty, so the chat on the main screen shows the first room.
    player.Await("Quests/Chat/Pages/3/Lines/0");
    EXPECT_EQ(ChatRooms::Get(AppModel::ReadUser(), ChatTab::AllianceMain)->Messages.Count(), 0);
    const auto unread = [] { return ChatRooms::GetUnreadCount(AppModel::ReadUser(), ChatTab::Global); };
    player.server.Post("chat", R"({"RoomId": "m.2", "UserId": 1002, "Text": "Anybody there?"})");
    player.Await([&] { return unread() > 0; });
    player.Tap("Quests/Chat");
    player.Await("ChatForm/Rooms/0");  // This is the room of the player's alliance.
    player.Tap("ChatForm/Rooms/0");
    player.Await("ChatForm/Window/Content/Messages/1");
    // Opening the room is enough to read the message. The count must fall to 0 before the end of
    // the test, which counts new messages from there.
    player.Await([&] { return unread() == 0; });  // Visible messages count as read.
    player.Type("ChatForm/Bar/Text", "Hello from the south.");
    ScreenPlayer::PressEnter();
    player.Await("ChatForm/Window/Content/Messages/4");
    // Trims the text, because a space may follow the name of a recipient.
    const auto getText = [] { return SceneNode::Find("ChatForm/Bar/Text")->Get<InputField>()->Text().Trim(); };
    player.Await([&] { return getText() == ""; });  // The server has confirmed the message.
    // The player can type the next message at once.
    EXPECT_TRUE(SceneNode::Find("ChatForm/Bar/Text")->Get<InputField>()->IsFocused());
    Look("Chat");
    // A message that contains only the name of the recipient isn't sent, and the name is added only once.
    for (int i = 0; i < 2; ++i) {
        player.Tap("ChatForm/Window/Content/Messages/0/Panel");
        player.Tap("ChatUserPopup/Box/Ways/Answer");
        // The field holds just the name, so this tap must leave it as it is. The second pass then
        // starts with the name already in the field and must not add it again.
        player.Tap("ChatForm/Bar/Send");
        EXPECT_EQ(getText(), "Colonel Varga:");
    }
    player.Type("ChatForm/Bar/Text", std::string(1020, 'x'));
    player.Tap("ChatForm/Window/Content/Messages/0/Panel");
    player.Await("ChatUserPopup/Box/Ways/Answer");
    Look("ChatUser");
    // The recipient's name makes the message too long.
    player.Tap("ChatUserPopup/Box/Ways/Answer");
    player.Tap("ChatForm/Bar/Send");
    // The message is sent in spite of its length. The test looks for a few letters only, as it
    // doesn't say how the long text is shortened.
    player.Await([&] { return player.Tells("ChatForm/Window/Content/Messages", "xxxx"); });
    Look("ChatLongMessage");
    player.Tap("ChatForm/Rooms/1");
    player.Await("ChatForm/Region/Languages");
    Look("ChatRegion");
    player.Tap("ChatForm/Region/Languages");
    player.Await("ChatLanguagePopup/Box/Languages/0");
    Look("ChatLanguages");
    player.Tap("ChatLanguagePopup/Box/Languages/0");
    player.Tap("ChatLanguagePopup/Box/Answers/Apply");
    // Choosing a language doesn't hide any events in the public rooms.
    player.Await([] { return AppModel::ReadUser().ChatSettings().Get() != nullptr; });
    // The settings are null until the player applies a language, so the wait above ends when the
    // choice has reached the model. The filter is then asked with these settings.
    const auto global = ChatRooms::Get(AppModel::ReadUser(), ChatTab::Global);
    using enum AdministrativeChatMessageType;
    for (const auto news : {WarCancelled, TowerUpgraded, AllianceAchievementReceived, WeeklyRatingUpdated, TowersAdded})
        EXPECT_TRUE(global->IsShow(news, AppModel::ReadUser().ChatSettings().Get())) << ToString(news).View();
    AppViewModel::Popups()->Open(New<AllianceChatSettingsState>(AllianceChatRoomId::Trusted));
    player.Await("AllianceChatSettingsPopup/Box/Answers/Save");
    Look("ChatRoom");
    // The leader has created a room, which is then selected. While the chat is open, the game doesn't select another
    // room.
    const Ref<MainSceneChatContext> chat = MainSceneManager::Scene()->Chat;
    {
        // The block ends the life of "user" before further frames are played. The room has to
        // exist before it is selected, so the rank and the room are set first.
        const auto user = AppModel::EditUser();
        user.Alliance().SetUserRankId(AllianceMemberRankId::Leader);
        user.Alliance().Chat().SetRoom(AllianceChatRoomId::Trusted,
                                       New<AllianceChatRoomData>("Council", List<int32_t>{10}));
        chat->Select(ChatTab::AllianceTrusted);
    }
    ScreenPlayer::PlayFrames(10);
    // The frames gave the game time to choose another room, and it must not have done so.
    EXPECT_EQ(chat->Tab(), ChatTab::AllianceTrusted);
    // A room that is opened counts as read, even if it has more messages than the screen can show.
    for (int i = 0; i < 20; ++i)
        player.server.Post("chat", R"({"RoomId": "m.2", "UserId": 1002, "Text": "Is anybody still awake?"})");
    // The public room had no unread messages and isn't the selected one now, so the 20 new
    // messages count as exactly 20.
    player.Await([&] { return unread() == 20; });
    chat->Select(ChatTab::Global);
    // Checked without another frame: the selection itself marks the room as read, not the drawing
    // of its messages.
    EXPECT_EQ(unread(), 0);
}

}
}
