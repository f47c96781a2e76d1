/*
 * Runs the Facebook commands and managers against a scripted network and the fixture's game
 * server. A test sets the network's user, answers or kind of failure, executes a command through
 * Do, and then looks at the command's result, the player's data and the calls that the network
 * recorded. Apart from sharing and the text formats, the network has to be ready first, so these
 * tests begin with Start or check what happens before it. The results of one command stay in the
 * shared model and are the starting point of the next.
 */
#include <gmock/gmock.h>

#include "base/Number.h"
#include "core/Locator.h"
#include "model/messages/KnownUsersData.h"
#include "model/player/FreeGiftsInfo.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserCommonData.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "platform/social/FacebookTrackingManager.h"
#include "services/accounts/CommonSocialData.h"
#include "services/accounts/UserSocialData.h"
#include "services/settings/DeviceData.h"
#include "session/login/LoginFlow.h"
#include "session/messenger/ViberManager.h"
#include "session/social/FacebookAccountInfo.h"
#include "session/social/FacebookCommands.h"
#include "session/social/FacebookFriendsCommands.h"
#include "session/social/FacebookManager.h"
#include "session/social/FacebookRequestCommands.h"
#include "session/social/ShareAction.h"
#include "session/social/SocialManager.h"
#include "support/GameServerFixture.h"
#include "support/ScriptedNetwork.h"
#include "support/SteppedClock.h"

namespace vantrel {
namespace {

class SocialNetworkTest : public GameServerFixture {
protected:
    // The scripted network takes the place of the SDK before Start initializes the social
    // services. The social user needs its Data, because that is where the bound account's id is
    // found.
    SocialNetworkTest() {
        Service<FacebookPluginWrapper>()->SetSdk(network);
        const auto device = New<DeviceData>();
        device->AppClientVersion = "1.0";
        AppModel::Settings().SetDevice(device);
        const auto user = New<CommonSocialData>();
        user->Data = New<UserSocialData>();
        AppModel::Settings().SetSocialUser(user);
        SignIn({"facebook_invitations_enabled"});
    }

    static FacebookManager& Facebook() { return *AppModel::Social().Facebook; }

    /// Executes a command and waits for it. Returns true if it succeeded.
    template <class TCmd>
    static bool Do(const Ref<TCmd>& cmd) {
        // The callbacks hold references to these locals, so the method must not return before the
        // command has finished. IfFinished sets isOver for a failure too; otherwise a failed
        // command would leave the wait hanging.
        bool isOk = false, isOver = false;
        cmd->IfOk([&] { isOk = true; })->IfFinished([&] { isOver = true; })->Execute();
        Await([&] { return isOver; });
        return isOk;
    }

    // Initializes first and makes the network ready afterwards, so that the services are there to
    // hear of it.
    void Start() {
        AppModel::Social().Init();
        network->BecomeReady();
    }

    const Ref<ScriptedNetwork> network = New<ScriptedNetwork>();
};

TEST_F(SocialNetworkTest, StartsWhenTheNetworkIsReady) {
    AppModel::Social().Init();
    // This event comes too early. It is neither sent later nor counted as sent: the install event
    // appears after the first launch event in the list below.
    FacebookTrackingManager::LogAppInstall();
    EXPECT_TRUE(network->calls.empty());
    network->BecomeReady();
    EXPECT_TRUE(Facebook().IsInitialized());
    // Two rounds give two launch events but a single install event, because an install is logged
    // only once.
    for (int i = 0; i < 2; ++i) {
        FacebookTrackingManager::LogAppLaunch();
        FacebookTrackingManager::LogAppInstall();
    }
    EXPECT_THAT(network->calls,
                testing::ElementsAre("activate", "event appLaunch", "event appInstall", "event appLaunch"));
}

TEST_F(SocialNetworkTest, BindsTheAccountAndFindsFriendsGiftsAndInvitations) {
    Start();
    // The requests to the player are two invitations to world 2000, one to world 9 and a gift. The
    // answer to "/" confirms the first two by id, 1_77 and 2_77. They are the ones gone at the
    // end, which leaves 4 - 2 = 2 requests in the account info.
    network->answers = {
        {"/me", R"({"id":"77","name":"Ann","email":"ann@mail.com","picture":{"data":{"url":"http://p/1"}},
                    "permissions":{"data":[{"permission":"user_friends","status":"granted"}]},
                    "apprequests":{"data":[
                        {"id":"1_77","data":"i_2000_1002_invite","created_time":"2024-05-01T10:00:00+0000","from":{"id":"1002","name":"Okafor"}},
                        {"id":"2_77","data":"i_2000_1003_invite","created_time":"2024-05-02T10:00:00+0000","from":{"id":"1003","name":"Varga"}},
                        {"id":"3_77","data":"i_9_1003_2_invite","created_time":"2024-05-02T10:00:00+0000","from":{"id":"1003","name":"Varga"}},
                        {"id":"4_77","data":"resGift_um1002_2000","created_time":"2024-05-02T10:00:00+0000","from":{"id":"1002","name":"Okafor"}}]}})"},
        {"/me/friends?limit=1000", R"({"data":[{"id":"1002","name":"Okafor"},{"id":"5","name":"Nobody"}]})"},
        {"/", R"({"1_77":true,"2_77":true})"}};

    const auto login = New<LoginAndConnectFacebookCmd>();
    ASSERT_TRUE(Do(login));
    EXPECT_EQ(login->Result, LoginAndConnectFacebookCmd::ResultType::SuccessBound);
    EXPECT_TRUE(Facebook().IsConnected());
    EXPECT_EQ(AppModel::Settings().SocialUser()->Data->FacebookId, "77");
    // The first login has bound the id 77, so a second one with the same id succeeds without
    // binding anything.
    const auto again = New<LoginAndConnectFacebookCmd>();
    EXPECT_TRUE(Do(again));
    EXPECT_EQ(again->Result, LoginAndConnectFacebookCmd::ResultType::AlreadyBoundToThisId);

    ASSERT_TRUE(Do(New<LoadFacebookAccountInfoCmd>()));
    ASSERT_TRUE(Do(New<UpdateFacebookFriendsCmd>()));
    EXPECT_EQ(Facebook().Notes->GetBySocialId("um1002")->Name, "Okafor");
    // Both friends from the network are kept, but only 1002 becomes a friend among the known users
    // of the game. The id 5 doesn't.
    ASSERT_EQ(Facebook().Friends().Count(), 2);
    const auto user = AppModel::ReadUser();
    EXPECT_THAT(user.RawGameData()->KnownUsersData->FriendUserIds, testing::ElementsAre(1002));
    EXPECT_EQ(user.RawGameData()->CommonData->InviterSocialId, "um1003");  // the sender of the newest invitation
    EXPECT_EQ(user.Stats().FreeGifts()->Gifts.Count(), 1);
    // Only the invitation to another game world is left.
    ASSERT_EQ(Facebook().Invites.Count(), 1);
    EXPECT_EQ(Facebook().Invites[0].ToCluster, 9);
    EXPECT_EQ(Facebook().AccountInfo()->Requests->Data.Count(), 2);
    EXPECT_TRUE(errors.empty()) << errors.front();
}

TEST_F(SocialNetworkTest, TakesNoForAnAnswer) {
    // A network that isn't ready, one that refuses and one that cancels all lead to the same
    // Result and leave nobody logged in. The message is returned so that the reason for a refusal
    // can be checked.
    const auto login = [&] {
        const auto cmd = New<LoginAndConnectFacebookCmd>();
        EXPECT_FALSE(Do(cmd));
        EXPECT_EQ(cmd->Result, LoginAndConnectFacebookCmd::ResultType::CancelledRequest);
        EXPECT_FALSE(Facebook().IsLoggedIn());
        return cmd->Message;
    };
    login();  // The network isn't ready yet.
    Start();
    network->refusal = "No connection";
    EXPECT_EQ(login(), "No connection");
    network->refusal = nullptr;
    network->isCancelling = true;
    login();
    // Nobody is logged in at this point, so there is no account to update.
    EXPECT_FALSE(Do(New<UpdateFacebookAccountCmd>()));

    // A cancelled login keeps the current user.
    network->user = "77";
    // The network is still set to cancel, so the request for the email below fails while a user is
    // present.
    Facebook().SetLoginState(true);
    EXPECT_FALSE(Do(New<FacebookLoginCmd>(List<String>{"email"})));
    EXPECT_TRUE(Facebook().IsLoggedIn());
    EXPECT_TRUE(Do(New<FacebookLogoutCmd>()));
    // After the logout there is no user left to make credentials from.
    EXPECT_FALSE(Facebook().CreateCredentials());
}

// A broken social network may cost the player the account info, but not the login to the game.
TEST_F(SocialNetworkTest, TheLoginGoesOnWithoutIt) {
    network->user = "77";
    Start();
    EXPECT_TRUE(Facebook().IsLoggedIn());
    // The network breaks only after the start, so the player counts as logged in and the login
    // flow does try to load the account info.
    network->isBroken = true;
    // The fixture has already signed in. Stopping the model and initializing the authorization
    // again makes a fresh login possible.
    AppModel::Stop();
    AppModel::Auth().Initialize();
    const auto login = LoginFlow::MakeCmd(LoginParams::Default());
    EXPECT_TRUE(Do(login)) << login->FaultDto->ToString().View();
    EXPECT_TRUE(AppModel::IsActive());
    // The failure is logged once and goes no further.
    EXPECT_THAT(errors, testing::ElementsAre("Failed to load FB account info"));
}

TEST_F(SocialNetworkTest, SendsGiftsInPacks) {
    Start();
    auto friends = List<String>::New();
    for (int i = 0; i < 120; ++i) friends.Add(ToString(i));
    // Without a user the command fails before it sends anything, which is why the list of requests
    // below holds only the packs of the second attempt.
    EXPECT_FALSE(Do(New<SendFacebookResourcesGiftCmd>(friends)));
    network->user = "77";
    const auto cmd = New<SendFacebookResourcesGiftCmd>(friends);
    EXPECT_TRUE(Do(cmd));
    // A request takes at most 50 recipients, so 120 friends make packs of 50, 50 and 20. The
    // result joins them: it has all 120 recipients, and its RequestId is 3 after three packs.
    EXPECT_THAT(network->requests.Select([](const auto& each) { return each->Request.Recipients.Count(); }),
                testing::ElementsAre(50, 50, 20));
    EXPECT_EQ(cmd->ResultDto->Recipients.Count(), 120);
    EXPECT_EQ(cmd->ResultDto->RequestId, 3);
    EXPECT_FALSE(cmd->ResultDto->IsCancelled);

    network->isCancelling = true;
    const auto cancelled = New<SendFacebookResourcesGiftCmd>(friends);
    // Cancelling isn't a failure: the command succeeds and says so in IsCancelled. The number of
    // requests goes from 3 to 4, so the packs after the cancelled one are not sent.
    EXPECT_TRUE(Do(cancelled));
    EXPECT_TRUE(cancelled->ResultDto->IsCancelled);
    EXPECT_EQ(network->requests.Count(), 4);
}

TEST_F(SocialNetworkTest, AsksForInvitationsOnceADay) {
    const auto clock = New<SteppedClock>();
    // Replaces the clock for the rest of the test, so that a day can pass without waiting.
    const Using usingClock(clock);
    Start();
    network->user = "77";
    EXPECT_TRUE(Facebook().CheckInvitationDate());
    // The command succeeds with nobody to invite, but it must not use up the day's invitation.
    EXPECT_TRUE(Do(New<SendFacebookInvitesCmd>()));  // The player has selected no friends.
    EXPECT_TRUE(Facebook().CheckInvitationDate());
    EXPECT_TRUE(Do(New<SendFacebookInvitesCmd>(List<String>{"5"})));
    EXPECT_FALSE(Facebook().CheckInvitationDate());
    // Exactly 24 hours are enough; the check doesn't need a moment more.
    clock->AdvanceMilliseconds(int64_t{24} * 3600 * 1000);
    EXPECT_TRUE(Facebook().CheckInvitationDate());
    // A stored date that can't be read counts as no date, so the player is asked again instead of
    // never.
    AppModel::Settings().Local.SetString("FacebookManager.FbLastInvitationDate", "yesterday");
    EXPECT_TRUE(Facebook().CheckInvitationDate());
}

TEST_F(SocialNetworkTest, ReadsWhatItWrites) {
    using Data = FacebookRequestData;
    // The text holds the game world, 2000, and then the user, 123. There is no device type while
    // the division by platform is off.
    const auto plain = Data::OfInvite(123);
    EXPECT_EQ(plain, "i_2000_123_invite");
    EXPECT_EQ(Data::TryGetInviteClusterId(plain), 2000);
    EXPECT_FALSE(Data::TryGetInviterDeviceType(plain));
    // With the division on, an invitation also carries the sender's device type, and the world
    // must still be found in it.
    AppModel::Settings().DivisionByPlatformEnabled = true;
    const auto device = New<DeviceData>();
    device->DeviceType = DeviceOSId::Android;
    AppModel::Settings().SetDevice(device);
    const auto divided = Data::OfInvite(123);
    EXPECT_EQ(Data::TryGetInviteClusterId(divided), 2000);
    EXPECT_EQ(Data::TryGetInviterDeviceType(divided), DeviceOSId::Android);
    EXPECT_EQ(Data::TryGetGiftsClusterId(Data::OfGift("um5")), 2000);
    // Null, an empty text, a text with parts missing, one with unknown parts and an invitation
    // must all give no world, without throwing.
    for (const auto& strange : {String(), String(""), String("resGift"), String("a_b_c_d"), plain})
        EXPECT_FALSE(Data::TryGetGiftsClusterId(strange));
}

TEST_F(SocialNetworkTest, SharesAStory) {
    int ends = 0;
    String shared;
    // The callback throws on purpose. The story's own Callback still has to run, or whoever waits
    // for the end of the sharing would wait forever.
    const auto story = ShareActionBuilder::Build(12, [&](const FbGraphResult& result) {
        shared = result.Action;
        throw InvalidOperationException("the screen is gone");
    });
    // The action is taken before Callback is set, so it has to look up Callback when it runs.
    // Nothing is sent until then.
    const auto share = story->GetShareAction();
    story->Callback = [&] { ++ends; };
    EXPECT_TRUE(network->calls.empty());
    share();
    EXPECT_THAT(network->calls, testing::ElementsAre("POST me/duskholdrob:reach"));
    EXPECT_EQ(network->lastForm["level"], "og/duskholdrob/level/12");
    EXPECT_EQ(shared, "reach_level");
    EXPECT_EQ(ends, 1);
}

TEST(FacebookPermissionsTest, ARefusalCanBeTakenBack) {
    // The permission names come in mixed case, and the list gives them in lower case. A declined
    // permission is known but not granted.
    const auto permissions = JsonMain::FromJsonStr<FacebookPermissions>(
        R"({"data":[{"permission":"email","status":"declined"},{"permission":"Public_Profile","status":"granted"}]})");
    EXPECT_FALSE(permissions->HasPermission("email"));
    // Append turns the declined email into a granted one. It comes after public_profile in the
    // list, although it was read first.
    permissions->Append({"email"});
    EXPECT_TRUE(permissions->HasPermission("email"));
    EXPECT_THAT(permissions->GetPermissionsList(), testing::ElementsAre("public_profile", "email"));
}

}
}
