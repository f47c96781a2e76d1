/*
 * Plays a session in which a player links his Facebook account, sends a gift to a friend and
 * shares his rating, and a second session in which a reward waits for him. A scripted network
 * stands in for Facebook: it holds the answers by path and records the requests, so the test
 * decides what the account contains and can count what was sent. It is plugged in and marked as
 * ready before the manager is told that it is initialized. The steps build on each other, because
 * the gifts and the list of friends need the login.
 */
#include <gtest/gtest.h>

#include "app/PreparedPlayer.h"
#include "app/ScreenPlayer.h"
#include "core/Locator.h"
#include "model/map/UserNoteManager.h"
#include "model/player/UserGameData.h"
#include "model/player/UserStatsData.h"
#include "model/quests/Achievement.h"
#include "model/quests/AchievementType.h"
#include "screens/forms/FeatureStates.h"
#include "services/accounts/CommonSocialData.h"
#include "services/accounts/UserSocialData.h"
#include "session/social/FacebookManager.h"
#include "session/social/SocialManager.h"
#include "support/ScriptedNetwork.h"
#include "viewmodel/FormNavigation.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {
namespace {

TEST(FriendsScreensTest, ThePlayerBindsHisAccountAndSendsFriendsGifts) {
    ScreenPlayer player({"facebook_invitations_enabled"});
    player.Enter();
    const auto network = New<ScriptedNetwork>();
    // Friend 1003 occurs in both answers, as the sender of a request and as a friend. Keep the ids
    // alike when you change one of them.
    network->answers = {
        {"/me", R"({"id":"77","name":"Ann","permissions":{"data":[{"permission":"user_friends","status":"granted"}]},
                    "apprequests":{"data":[{"id":"4_77","data":"resGift_um1003_2000",
                        "created_time":"2024-05-02T10:00:00+0000","from":{"id":"1003","name":"Varga"}}]}})"},
        {"/me/friends?limit=1000",
         R"({"data":[{"id":"1002","name":"Okafor"},{"id":"1003","name":"Varga"},{"id":"5","name":"Nobody"}]})"}};
    Service<FacebookPluginWrapper>()->SetSdk(network);
    network->isReady = true;
    AppModel::Social().Facebook->SetIsInitialized();

    const auto look = [&](const char* name) {
        ScreenPlayer::PlayFrames(10);
        player.TakePicture(name);
    };
    AppViewModel::Forms()->Open(New<ViralityState>(ViralityTab::InvitedFriends));
    player.Tap("ViralityForm/Pages/Friends/Content/Which/Facebook");
    player.Await("AlertPopup");
    // The notes report a change while the message is still open. One answer must be enough to
    // close it, so a second message opened by the change would fail the check below.
    AppModel::UserNotes().NotesChanged.Dispatch();
    ScreenPlayer::PlayFrames(10);
    player.Tap("AlertPopup/Box/Answers/First");
    ScreenPlayer::PlayFrames(10);
    EXPECT_FALSE(player.Shows("AlertPopup"));  // The message appears only once.

    // The player also has a login with an e-mail address.
    ChangeSocialData([](UserSocialData& data) { data.OrvandiGlobalId = 1; });
    AppViewModel::Forms()->Open(FormType::SettingsForm, FormNavigation::OpenTab(2));
    player.Tap("SettingsForm/Pages/Account/Content/Facebook");
    player.Tap("AlertPopup/Box/Answers/First");
    // The friends arrive from the network, and the alert has to close as well, or it would cover
    // the page in the picture.
    player.Await([] { return AppModel::Social().Facebook->Friends() && !ScreenPlayer::Shows("AlertPopup"); });
    player.Await("SettingsForm/Pages/Account/Content/Free/Info",
                 "You are logged in with Facebook. You can also log in with your email address.");
    look("FriendsAccount");

    AppViewModel::Forms()->Open(New<ViralityState>(ViralityTab::Gifts));
    const std::string gifts = "ViralityForm/Pages/Gifts/Content/", actions = "ViralityForm/Pages/Gifts/Footer/";
    player.Await(gifts + "Given/Friends/0");
    look("FriendsGivenGifts");
    player.Tap(gifts + "Tabs/ForFriends");
    player.Await(gifts + "ForFriends/Friends/1");
    look("FriendsGifts");
    // Rows count from zero, so this selects the second friend. Once the gift is sent, row 1
    // disappears and only row 0 is left.
    player.Tap(gifts + "ForFriends/Friends/1");
    player.Tap(actions + "ForFriends/Send");
    player.AwaitGone(gifts + "ForFriends/Friends/1");
    ScreenPlayer::PlayFrames(10);
    EXPECT_FALSE(player.Shows(actions + "ForFriends/Send"));  // The other friend is still unselected.
    // The count covers the whole session so far, so neither the login nor the opened tabs may add
    // a request to that of the gift.
    EXPECT_EQ(network->requests.Count(), 1);
    player.Tap("ViralityForm/Tabs/Rewards");
    player.Await("ViralityForm/Pages/Rewards/Content/Grown");
    look("FriendsRewards");
    player.Tap("ViralityForm/Tabs/Friends");
    player.Tap("ViralityForm/Pages/Friends/Content/Which/Facebook");
    player.Await("ViralityForm/Pages/Friends/Content/Friends/0");
    player.Tap("ViralityForm/Pages/Friends/Content/Friends/0/Head/More");
    look("Friends");
    AppViewModel::Forms()->Open(FormType::CurrentUserInfoForm, FormNavigation::OpenTab(2));
    player.Await("CurrentUserInfoForm/Pages/Profile/Content/Rating/Share");
    look("FriendsShare");
    player.Tap("CurrentUserInfoForm/Pages/Profile/Content/Rating/Share");
    player.Await("AlertPopup/Box/Message", "Shared with your friends.");
}

TEST(FriendsScreensTest, WhoseFriendsCameByALinkFindsHisRewardWithoutTheNetwork) {
    ScreenPlayer player;
    // The prize is put into the data before Enter, so the session starts with a reward that can be
    // claimed.
    Prepare(player, [](UserGameData& data) {
        const auto prize = New<Achievement>();
        prize->TypeId = AchievementTypeId::FriendsRegistered;
        prize->Level = 1;
        prize->IsPrizeAvailable = true;
        data.StatsData->Achievements = {prize};
    });
    player.Enter();
    AppViewModel::Forms()->Open(New<ViralityState>(ViralityTab::ViralityInfo));
    player.Await("ViralityForm/Pages/Rewards/Content/Started/Claim");
    // This player was created without the parameter for invitations, so the tab must be missing
    // although the reward is there.
    EXPECT_FALSE(player.Shows("ViralityForm/Tabs/Friends"));
}

}
}
