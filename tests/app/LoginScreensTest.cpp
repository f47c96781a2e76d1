/*
 * Plays the ways into the game through the whole client: the first start, questions of the login,
 * passwords, changes of account and world, lost connections and ended sessions. A test starts the
 * client, prepares the test server by posting answers or faults, triggers a login or another
 * request and then follows the popups and scenes. Faults must be posted before the request that
 * they are meant for, and those with a Count of 0 last until another list is posted. Many tests
 * confirm a login by waiting for the main scene and then for Slot1/b_110.
 */
#include <gtest/gtest.h>

#include <fstream>

#include "app/ScreenPlayer.h"
#include "base/Clone.h"
#include "base/text/Culture.h"
#include "core/EventSubscriber.h"
#include "core/GlobalEvents.h"
#include "core/IUserThread.h"
#include "core/Locator.h"
#include "core/StaticEvent.h"
#include "core/settings/BuildSettings.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/Selectable.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/ProfileCommands.h"
#include "net/CmdErrorMessage.h"
#include "net/ErrorCode.h"
#include "net/FaultDto.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/settings/AccountContexts.h"
#include "services/accounts/AuthManager.h"
#include "services/accounts/DeviceAuthState.h"
#include "services/accounts/LoginParams.h"
#include "services/errors/CmdErrorEvents.h"
#include "services/game/BaseGameCmd.h"
#include "services/game/GameCmdCoordinator.h"
#include "services/game/GameServerConnectionStatus.h"
#include "services/settings/GameCluster.h"
#include "services/settings/LanguageHelper.h"
#include "session/launch/LaunchManager.h"
#include "view/shell/AppView.h"
#include "view/shell/ErrorPopupManager.h"
#include "viewmodel/FormNavigation.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/login/ILoginManager.h"

namespace vantrel {
namespace {

class LoginScreensTest : public testing::Test {
protected:
    void Look(const char* name) {
        // A popup that has just been found may still be in its first frame, so some frames pass
        // before the picture is taken.
        ScreenPlayer::PlayFrames(10);
        player.TakePicture(name);
    }
    /// Links the current base to an e-mail address.
    void Register(const char* email, const char* password) {
        AppViewModel::Forms()->Open(FormType::RegistrationForm);
        const std::string fields = "RegistrationForm/Window/Content/";
        player.Type(fields + "Email/Input", email);
        player.Type(fields + "Password/Input", password);
        player.Type(fields + "Again/Input", password);
        ScreenPlayer::PressEnter();
        player.Tap("AlertPopup/Box/Answers/First");
        // Later steps of the tests also look for an AlertPopup. They must not find this one, which
        // is about to close.
        player.AwaitGone("AlertPopup");
    }
    ScreenPlayer player;
};

TEST_F(LoginScreensTest, ANewPlayerChoosesHisLanguageAndAnswersQuestions) {
    player.Start();
    player.AwaitScene(SceneId::IntroLoading);
    player.Tap("Intro/Language");
    const bool isEnglish = AppModel::GetCurrentCulture().Language == "en";
    const auto languages = LanguageHelper::GetEnabledLanguages();
    // The buttons of the popup are named by their position in the list of enabled languages, so
    // the test looks the position up instead of relying on a fixed order. It picks German if the
    // client runs in English, and English otherwise.
    const auto index = languages.IndexOf(isEnglish ? Language::German : Language::English);
    player.Tap("ChooseLanguagePopup/Box/Languages/" + std::to_string(index));
    Look("LoginLanguage");
    player.Tap("ChooseLanguagePopup/Box/Answers/Apply");
    // The new language restarts the client. Before that, the scene is already IntroLoading, so
    // waiting for that scene alone would succeed at once, on the old screen.
    player.AwaitScene(SceneId::Loading);
    player.AwaitScene(SceneId::IntroLoading);
    player.Await("Intro/Buttons/NewGame/Caption", isEnglish ? "Neues Spiel" : "New game");
    // The second start shows whether the choice of the language outlasts the session; the last
    // line of the test checks it.
    player.Quit();
    player.Start();
    player.AwaitScene(SceneId::IntroLoading);

    // The service asks the player to choose one of two accounts.
    player.server.Post("authentication", R"({"a": [{"t": 20, "q": {"i": 1,
        "a": {"c": 2000, "t": {"Value": "Who are you?"}, "d": {"Value": "There are two of you."}},
        "o": [{"i": 1, "r": 1, "d": {"u": 1001}}, {"i": 2, "r": 1, "d": {"u": 1002, "f": 1}},
              {"i": 3, "t": {"t": {"Value": "Neither"}}}]}}]})");
    player.Tap("Intro/Buttons/NewGame");
    player.Await("AccountSelectionPopup/Box/Accounts/1");
    player.Tap("AccountSelectionPopup/Box/Answers/Ok");  // The player must choose an account first.
    player.Tap("AlertPopup/Box/Answers/First");
    player.AwaitGone("AlertPopup");
    player.Tap("AccountSelectionPopup/Box/Accounts/1");
    Look("LoginAccounts");
    player.Tap("AccountSelectionPopup/Box/Answers/Ok");
    player.AwaitScene(SceneId::Main);
    player.Await("Slot1/b_110");
    EXPECT_EQ(AppModel::GetCurrentCulture().Language, isEnglish ? "de" : "en");
}

TEST_F(LoginScreensTest, TheLoginGoesOnWithWhatThePlayerAnswers) {
    player.Start();
    player.AwaitScene(SceneId::IntroLoading);
    // These options carry only texts and no accounts, so the client shows the plain
    // AuthQuestionPopup and not the AccountSelectionPopup of the test above.
    player.server.Post("authentication", R"({"a": [{"t": 20, "q": {"i": 7,
        "t": {"t": {"Value": "Is this your first game?"}},
        "o": [{"i": 1, "r": 1, "t": {"t": {"Value": "Yes"}}}, {"i": 2, "r": 1, "t": {"t": {"Value": "No"}}}]}}]})");
    player.Tap("Intro/Buttons/NewGame");
    player.Await("AuthQuestionPopup/Box/Answers/Second");
    Look("LoginQuestion");
    EXPECT_TRUE(ScreenPlayer::Tells("AuthQuestionPopup", "Is this your first game?"));
    player.Tap("AuthQuestionPopup/Box/Answers/Second");
    player.AwaitScene(SceneId::Main);
    player.Await("Slot1/b_110");
}

TEST_F(LoginScreensTest, WhoIsNoneOfTheOfferedPlayersFindsTheOtherWaysIn) {
    player.Enter();
    // The question is posted again with each login, because both passes need the choice between
    // accounts.
    const auto logInAnew = [&] {
        player.server.Post("authentication", R"({"a": [{"t": 20, "q": {"i": 1,
            "a": {"c": 2000, "t": {"Value": "Who are you?"}, "d": {"Value": "There are two of you."}},
            "o": [{"i": 1, "r": 1, "d": {"u": 1001}}, {"i": 2, "r": 1, "d": {"u": 1002}},
                  {"i": 3, "t": {"t": {"Value": "Neither"}}}]}}]})");
        Service<ILoginManager>()->RequestRestart(LoginParams::Default());
    };
    logInAnew();
    // Whoever is neither of the two players gets from here to the general popup with the ways to
    // log in.
    player.Tap("AccountSelectionPopup/Box/Answers/Other");
    player.Await("AuthorizationPopup/Box/Ways/Continue");
    // This popup also loads a player's name. Wait for it, so that the next request fails and not this one.
    player.Await("AuthorizationPopup/Box/Ways/Player");
    // The names of the accounts can't be loaded.
    player.server.Post("faults", R"([{"Method": "GetUserNotes", "Code": 1, "Message": "Not now"}])");
    logInAnew();
    // After the retry, the test goes straight to the main scene without choosing an account, so
    // the client must not stop at the question again.
    player.TapCaption("global-app_retry");
    player.AwaitScene(SceneId::Main);
    player.Await("Slot1/b_110");
}

TEST_F(LoginScreensTest, AfterAWrongPasswordTheAddressStaysAndANewGameBegins) {
    player.Start();
    player.AwaitScene(SceneId::IntroLoading);
    player.Tap("Intro/Buttons/ByEmail");
    player.Type("AuthorizationPopup/Box/Form/Email", "me@home.com");
    // In the first pass, the server itself refuses the password; in the second, a fault forces the
    // code -3. The address is typed only once, before the loop, so the second pass works only if
    // the popup has kept it.
    for (const bool isBanned : {false, true}) {
        if (isBanned) player.server.Post("faults", R"([{"Method": "AuthenticateExtended", "Code": -3}])");
        player.Type("AuthorizationPopup/Box/Form/Password", "wrong12");
        player.Tap("AuthorizationPopup/Box/Form/Answers/Enter");
        player.Await("ErrorPopup/Box/Buttons/0");
        Look(isBanned ? "Banned" : "WrongPassword");
        EXPECT_FALSE(ScreenPlayer::Tells("ErrorPopup", "Log out"));
        player.TapCaption("global-app_retry");
        // The message closes and the popup returns over several frames, so both conditions are
        // awaited together: the popup is there and it still contains the address.
        player.Await([] {
            return ScreenPlayer::Shows("AuthorizationPopup") &&
                   ScreenPlayer::Tells("AuthorizationPopup", "me@home.com");
        });
    }
    player.Tap("AuthorizationPopup/Box/Form/Answers/Back");
    player.Await("Intro/Buttons/NewGame");
    // Four seconds for each answer make the login last long enough for the progress bar to appear.
    // The latency is taken back below, so that the rest of the login runs at normal speed.
    player.SetLatency(TimeSpan::FromSeconds(4));
    player.Tap("Intro/Buttons/NewGame");
    player.Await("Intro/Waiting/Progress/Bar");
    Look("FirstLogin");
    player.SetLatency({});
    player.AwaitScene(SceneId::Main);
    player.Await("Slot1/b_110");
}

/// The player has confirmed that the old game will be lost.
TEST_F(LoginScreensTest, ANewGameBeginsAnew) {
    player.Enter();
    // Reads the current user on each call, so after the new login it returns the gold of the new
    // base and not a stored value.
    const auto gold = [] { return AppModel::ReadUser().Resources().Raw()->GoldMoney; };
    const double before = gold();
    // Marks the old base. A new base starts with the same gold as this one had, so if the old base
    // came back, the amount would be higher by 900 and the last check would fail.
    player.server.Post("give", R"({"GoldMoney": 900})");
    Service<ILoginManager>()->RequestRestart(LoginParams::With(AuthOption::InteractionRequired));
    player.Tap("AuthorizationPopup/Box/Ways/NewGame");
    player.Tap("AlertPopup/Box/Answers/First");
    player.AwaitGone("AlertPopup");
    player.AwaitScene(SceneId::Main);
    player.Await("Slot1/b_110");
    EXPECT_EQ(gold(), before);
}

TEST_F(LoginScreensTest, ALostConnectionShows) {
    player.Enter();
    player.server.Post("faults", R"([{"Method": "*", "Count": 0, "Refuse": true}])");
    player.Await("Waiting/Connection/Sign");
    Look("NoConnection");
    // Neither a screen nor the loading spinner covers the connection warning.
    AppViewModel::Forms()->Open(FormType::SettingsForm);
    // While the screen is blocked, the warning is expected under Cover and no longer under
    // Waiting/Connection.
    AppViewModel::WaitingView()->SetWaitingView(UserEditState::Blocked);
    player.Await("Cover/Sign");
    Look("NoConnectionInSettings");
    EXPECT_TRUE(ScreenPlayer::Tells("", "No connection to the server"));
    // The blocking was set by hand, so nothing else ends it. It would still be in force during the
    // following steps.
    AppViewModel::WaitingView()->SetWaitingView(UserEditState::Unblocked);
    AppViewModel::Forms()->Close();
    player.server.Post("faults", "[]");
    player.AwaitGone("Waiting/Connection/Sign");

    // No request fails, but none is answered either.
    player.SetLatency(TimeSpan::FromSeconds(12));
    player.Await("Waiting/Connection/Sign");
    player.SetLatency({});
    player.AwaitGone("Waiting/Connection/Sign");

    // From here on, the server does answer, but with an error. The same sign stays and its text
    // depends on the code: -13 reports an update, -100 another device.
    player.server.Post("faults", R"([{"Method": "*", "Count": 0, "Code": -13}])");
    player.Await("Waiting/Connection/Sign/Text", "The game has been updated");
    Look("UpdatedMeanwhile");

    // The player has signed in on another device.
    player.server.Post("faults", R"([{"Method": "*", "Count": 0, "Code": -100}])");
    player.Await("Waiting/Connection/Sign/Text", "In use on another device");
    Look("InUseElsewhere");
}

/// The server never answers a refresh, for example because the device has changed to another network.
TEST_F(LoginScreensTest, ASilentRequestDoesNotStopThePlayerForLong) {
    player.Enter();
    player.SetLatency(TimeSpan::FromMilliseconds(1));  // otherwise each frame would wait for the answer
    // The refusals leave the client unsure whether the new name has arrived, so it needs a refresh
    // to find out. That refresh takes 3,600,000 ms, which is an hour.
    player.server.Post("faults", R"([{"Method": "SetSectorName", "Refuse": true, "Count": 3},
                                     {"Method": "AutoRefresh", "DelayMs": 3600000}])");
    New<SetSectorNameCmd>("Fort Hope")->Execute();
    player.Tap("ErrorPopup/Box/Buttons/0");
    const auto before = player.clock->Elapsed();
    // The player is held up as long as the result is unknown. Elapsed reads the clock of the test,
    // so the limit of 15 seconds is measured in game time and not in the run time of the test. It
    // lies far below the hour, so the client must have given up on the silent request.
    player.Await([] { return !IUserThread::Current()->IsResultUnknown(); });
    EXPECT_LT((player.clock->Elapsed() - before).TotalSeconds(), 15);
}

/// After several failures, the message first offers only a new login.
TEST_F(LoginScreensTest, ThePlayerCanContinueWhenTheConnectionIsBack) {
    player.Enter();
    player.server.Post("faults", R"([{"Method": "*", "Count": 0, "Refuse": true}])");
    player.Await("Waiting/Connection/Sign");
    while (!GameServerConnectionStatus::IsReloginRequired()) GameServerConnectionStatus::OnHttpError();
    New<SetSectorNameCmd>("Fort Hope")->Execute();
    player.Await("ErrorPopup/Box/Buttons/0");
    EXPECT_FALSE(ScreenPlayer::Shows("ErrorPopup/Box/Buttons/1"));
    player.server.Post("faults", "[]");
    // The message is still the same one. The second button has to appear in it as soon as the
    // server answers again, without any action of the player.
    player.Await("ErrorPopup/Box/Buttons/1");
    Look("ConnectionIsBack");
    // The automatic refresh can have opened its own message first.
    while (ScreenPlayer::Shows("ErrorPopup")) player.TapCaption("global-app_continue");
    // Continuing must not lead to a login, so the scene is still the main one.
    EXPECT_EQ(AppViewModel::AppView()->CurrentScene(), SceneId::Main);
}

TEST_F(LoginScreensTest, AnInterruptedAnswerDoesNotStopTheLogin) {
    player.Start();
    player.AwaitScene(SceneId::IntroLoading);
    player.server.Post("faults", R"([{"Method": "AuthenticateExtended", "Count": 2, "Refuse": true}])");
    player.Tap("Intro/Buttons/NewGame");
    player.Await("ErrorPopup/Box/Buttons/0");
    EXPECT_FALSE(ScreenPlayer::Tells("ErrorPopup", "Log out"));  // There is no account yet.
    // This list replaces the refusals. Now the answer to the first request is dropped and that to
    // SignIn2 is cut short. After the tap on retry, the test answers no further message, so the
    // client has to get over both failures by itself.
    player.server.Post("faults", R"([{"Method": "AuthenticateExtended", "DropAnswer": true},
                                     {"Method": "SignIn2", "CutAfter": 9}])");
    player.TapCaption("global-app_retry");
    player.AwaitScene(SceneId::Main);
    player.Await("Slot1/b_110");

    // A device has no connection for a moment after it has woken up.
    player.server.Post("faults", R"([{"Method": "*", "Count": 0, "Refuse": true}])");
    Service<ILoginManager>()->RequestRestart(LoginParams::Default());
    player.AwaitScene(SceneId::Loading);
    const auto wakingUp = player.clock->Elapsed();
    // Await keeps the client running, so the login really meets the refusals for a second before
    // the connection returns. No message is tapped away here either.
    player.Await([&] { return player.clock->Elapsed() - wakingUp > TimeSpan::FromSeconds(1); });
    player.server.Post("faults", "[]");
    player.AwaitScene(SceneId::Main);
    player.Await("Slot1/b_110");
}

TEST_F(LoginScreensTest, ThePlayerComesBackAndIsNeverTakenElsewhereUnasked) {
    player.Enter();
    const auto logIn = [](const Ref<LoginParams>& params) { Service<ILoginManager>()->RequestRestart(params); };
    logIn(LoginParams::With(AuthOption::InteractionRequired));
    player.Await("AuthorizationPopup/Box/Ways/Player/Name");
    // The name is loaded after the popup has opened. The line above waits for the label, this one
    // for its text.
    player.Await("AuthorizationPopup/Box/Ways/Player/Name", "Fort Reyes");
    Look("LoginWays");
    ScreenPlayer::PressBack();  // The back key doesn't close this question.
    player.Tap("AuthorizationPopup/Box/Ways/ByEmail");
    Look("LoginEmail");
    // Nothing has been typed yet, so the form must answer with an alert instead of trying to log
    // in.
    player.Tap("AuthorizationPopup/Box/Form/Answers/Enter");
    player.Tap("AlertPopup/Box/Answers/First");
    player.AwaitGone("AlertPopup");
    player.Tap("AuthorizationPopup/Box/Form/Answers/Back");
    player.Tap("AuthorizationPopup/Box/Ways/Continue");
    player.AwaitScene(SceneId::Loading);
    player.AwaitScene(SceneId::Main);
    player.Await("Slot1/b_110");

    // A link that starts the game shows its question after the start.
    logIn(LoginParams::Default());
    player.AwaitScene(SceneId::Loading);
    // The link comes while the client is still loading. The question may only appear once the main
    // scene is there.
    AppModel::Launch().ProcessDeepLink("zq25://open?t=3&r=1");
    player.AwaitScene(SceneId::Main);
    // The first answer allows the login of the link, so the client loads once more.
    player.Tap("AuthQuestionPopup/Box/Answers/First");
    player.AwaitScene(SceneId::Loading);
    player.AwaitScene(SceneId::Main);
    player.Await("Slot1/b_110");

    // A link leads to a game world in which the player has no account.
    AppModel::Launch().SetPreferredServerId(7);
    logIn(LoginParams::Default());
    player.Await("ServerSelectionPopup/Box/Servers/0");
    Look("LoginServers");
    // Checked twice, while the question is open and after Cancel: the preferred world must not
    // become the current one unless the player agrees.
    EXPECT_EQ(AppModel::Auth().GetCurrentClusterId(), 2000);
    player.Tap("ServerSelectionPopup/Box/Answers/Cancel");
    player.AwaitScene(SceneId::Main);
    player.Await("Slot1/b_110");
    EXPECT_EQ(AppModel::Auth().GetCurrentClusterId(), 2000);

    // The link also works while the game is running.
    const auto state = AppModel::Auth().State();
    // Gives the client a second world with an account by copying the block of the current one.
    // Clone has to copy the Cluster object as well, otherwise the next line would also change the
    // id of world 2000.
    const auto other = Clone(state->ClusterIdToBlock[2000]);
    other->Cluster->Id = 7;
    state->ClusterIdToBlock.Set(7, other);
    // Hands over the state after each change that was made in place, so that the client takes
    // notice of it. The block in "other" is changed again further down in the same way.
    AppModel::Auth().SetState(state);
    // Dispatches the event directly instead of processing another link.
    AppModel::Launch().OnServerChanged.Dispatch(7);
    // The second entry exists only because of the copied block. Before, the current world was the
    // only one known.
    player.Await("ServerSelectionPopup/Box/Servers/1");
    player.Tap("ServerSelectionPopup/Box/Answers/Cancel");
    player.AwaitGone("ServerSelectionPopup");
    EXPECT_FALSE(ScreenPlayer::Shows("AuthorizationPopup"));

    AppViewModel::Forms()->Open(FormType::SettingsForm, FormNavigation::OpenTab(2));
    player.Await("SettingsForm/Pages/Account/Content/SignIn");
    Look("LoginAccount");

    // Ids of alliances are only unique within a game world.
    player.Tap("SettingsForm/Tabs/Options");
    // The list asks for the player of each world. With two worlds, a Count of 2 makes both rows
    // fail once, and the requests after that succeed.
    player.server.Post("faults", R"([{"Method": "GetUserNotes", "Code": 1, "Message": "Not now", "Count": 2}])");
    player.Tap("SettingsForm/Pages/Options/Content/Kinds/Servers");
    const std::string worlds = "SettingsForm/Pages/Options/Content/Servers/List/";
    player.Await(worlds + "0/Failed");
    player.Await(worlds + "1/Failed");
    // The client tries again when the player returns to the list.
    player.Tap("SettingsForm/Pages/Options/Content/Kinds/Options");
    player.Tap("SettingsForm/Pages/Options/Content/Kinds/Servers");
    // Row 0 is the added world 7 and row 1 the current world 2000. The emblem may only be tapped
    // in row 1, because the same id could belong to a different alliance in world 7.
    for (const auto& [world, leadsToAlliance] : {std::pair("0", false), std::pair("1", true)}) {
        const auto emblem = worlds + world + "/Own/Player/Emblem/Emblem";
        player.Await(emblem);
        player.Await([&] { return SceneNode::Find(emblem)->Get<Selectable>()->IsInteractable() == leadsToAlliance; });
    }

    // A game world without an account shows no player.
    other->Guest = nullptr;
    other->NonGuest = nullptr;
    AppModel::Auth().SetState(state);
    // Leaving the list and coming back makes the client build it again from the changed state.
    player.Tap("SettingsForm/Pages/Options/Content/Kinds/Options");
    player.Tap("SettingsForm/Pages/Options/Content/Kinds/Servers");
    player.Await(worlds + "1/Name");
    Look("LoginWorlds");
    // Both values are booleans, so this demands that exactly one of the two rows shows a player.
    EXPECT_NE(ScreenPlayer::Shows(worlds + "0/Own"), ScreenPlayer::Shows(worlds + "1/Own"));

    // A game world with another language shows why the player can't go there.
    EXPECT_TRUE(ScreenPlayer::Shows(worlds + "0/Ways/Go"));
    other->Cluster->Locale = "ko-KR";
    AppModel::Auth().SetState(state);
    player.Tap("SettingsForm/Pages/Options/Content/Kinds/Options");
    player.Tap("SettingsForm/Pages/Options/Content/Kinds/Servers");
    player.Await(worlds + "0/Ways/Closed");
    Look("LoginWorldClosed");
    EXPECT_FALSE(ScreenPlayer::Shows(worlds + "0/Ways/Go"));
}

TEST_F(LoginScreensTest, AGuestWhoMistypesThePasswordOfAnotherAccountKeepsHisBase) {
    player.Enter();
    AppViewModel::Forms()->Open(FormType::LoginForm);
    const std::string fields = "LoginForm/Window/Content/";
    // No account has this address, so the login is bound to fail after the warning has been
    // accepted.
    player.Type(fields + "Email/Input", "a@b.cd");
    player.Type(fields + "Password/Input", "abc");
    player.Tap("LoginForm/Window/Footer/Go");
    // The warning must come before anything is sent, because a guest who leaves has no address
    // with which to return from elsewhere.
    player.Await([&] {
        return player.Tells("", "This base isn't linked to an email address, so you can only return to it on this "
                                "device. Log in anyway?");
    });
    player.Tap("AlertPopup/Box/Answers/Second");
    player.AwaitGone("AlertPopup");
    EXPECT_TRUE(ScreenPlayer::Shows("LoginForm"));

    // The form is sent again without typing, so declining the warning must have kept the address
    // and the password.
    player.Tap("LoginForm/Window/Footer/Go");
    player.Tap("AlertPopup/Box/Answers/First");
    player.Await("ErrorPopup/Box/Buttons/0");
    Look("WrongPasswordOfAGuest");
    // Logging off would lose an account without an email address, so the client must not do it.
    EXPECT_EQ(player.server.Get("log").find("Logoff"), std::string::npos);
    player.TapCaption("global-app_retry");
    player.Tap("AuthorizationPopup/Box/Form/Answers/Back");
    // The popup offers Continue only if the client still knows the account of the guest. Reaching
    // the base this way shows that the failed login hasn't replaced it.
    player.Tap("AuthorizationPopup/Box/Ways/Continue");
    player.AwaitScene(SceneId::Main);
    player.Await("Slot1/b_110");
}

TEST_F(LoginScreensTest, AGuestGoesToAnAccountAndBackToHisBase) {
    player.Enter();
    const auto gold = [] { return AppModel::ReadUser().Resources().Raw()->GoldMoney; };
    // Waits for Loading first, because Main alone could be met at once by the scene that the
    // player is just leaving.
    const auto awaitBase = [&] {
        player.AwaitScene(SceneId::Loading);
        player.AwaitScene(SceneId::Main);
        player.Await("Slot1/b_110");
    };
    const auto switchAccount = [&] {
        AppViewModel::Forms()->Open(FormType::SettingsForm, FormNavigation::OpenTab(2));
        player.TapCaption("forms-settings-profile-switch");
    };
    // From now on, the first base can be reached with a password. The new game below then belongs
    // to a guest, so the test has one base of each kind.
    Register("me@home.com", "secret12");
    switchAccount();
    player.Tap("AuthorizationPopup/Box/Ways/NewGame");
    player.AwaitScene(SceneId::Main);
    player.Await("Slot1/b_110");
    ASSERT_TRUE(AppModel::Auth().GetCurrent()->IsGuest());
    player.server.Post("give", R"({"GoldMoney": 900})");
    // The gift is made at the server. The client has to play on until it has fetched the new
    // amount, otherwise the old one would be remembered for the comparison.
    player.PlayOn(10);
    const double goldOfGuest = gold();

    switchAccount();
    player.Tap("AuthorizationPopup/Box/Ways/ByEmail");
    player.Type("AuthorizationPopup/Box/Form/Email", "me@home.com");
    player.Type("AuthorizationPopup/Box/Form/Password", "secret12");
    player.Tap("AuthorizationPopup/Box/Form/Answers/Enter");
    // The password is right, but the player is about to leave a base without an address, so he
    // must confirm this first.
    player.Await("AlertPopup/Box/Answers/First");
    Look("LoginLeavingGuest");
    player.Tap("AlertPopup/Box/Answers/First");
    awaitBase();
    // The amounts tell the two bases apart: only the guest has received the 900 gold.
    EXPECT_NE(gold(), goldOfGuest);

    switchAccount();
    player.Await("AuthorizationPopup/Box/Ways/Continue");
    player.Await("AuthorizationPopup/Box/Ways/Player/Name", "Fort Reyes");
    Look("LoginWaysWithGuest");
    // While the registered player is logged in, Continue stands for him and a button of its own
    // stands for the guest. The client has therefore kept the guest's account during the change.
    player.Tap("AuthorizationPopup/Box/Ways/ContinueAsGuest");
    awaitBase();
    EXPECT_EQ(gold(), goldOfGuest);
    EXPECT_TRUE(AppModel::Auth().GetCurrent()->IsGuest());
}

TEST_F(LoginScreensTest, WhoLogsOutComesBackWithHisPassword) {
    const auto logOut = [&] {
        AppViewModel::Forms()->Open(FormType::SettingsForm, FormNavigation::OpenTab(2));
        player.TapCaption("forms-settings-profile-logout");
        player.Tap("AlertPopup/Box/Answers/First");
        player.Await("AuthorizationPopup/Box/Ways/NewGame");
    };
    player.Enter();
    Register("me@home.com", "secret12");
    // Read before the gift. A new base is expected to show this amount, and the registered one the
    // same amount plus 900.
    const double gold = AppModel::ReadUser().Resources().Raw()->GoldMoney;
    player.server.Post("give", R"({"GoldMoney": 900})");
    logOut();
    // Meanwhile somebody else starts a new game on this device.
    player.Tap("AuthorizationPopup/Box/Ways/NewGame");
    player.AwaitScene(SceneId::Main);
    player.Await("Slot1/b_110");
    EXPECT_EQ(AppModel::ReadUser().Resources().Raw()->GoldMoney, gold);
    // Differs from the registered address by its capital M and must still lead to the same
    // account. The password is passed as a hash, as LoginParams expects it here.
    Service<ILoginManager>()->RequestRestart(LoginParams::Global("Me@home.com", LoginParams::HashPassword("secret12")));
    player.AwaitScene(SceneId::Loading);
    player.AwaitScene(SceneId::Main);
    player.Await("Slot1/b_110");
    EXPECT_EQ(AppModel::ReadUser().Resources().Raw()->GoldMoney, gold + 900);
    logOut();
    player.Await("AuthorizationPopup/Box/Ways/Player/Name", "Fort Reyes");
    player.Tap("AuthorizationPopup/Box/Ways/Continue");
    // After a logout, Continue doesn't log in directly. It opens the form with the address filled
    // in, and the password has to be typed again.
    player.Await([] {
        return ScreenPlayer::Shows("AuthorizationPopup") && ScreenPlayer::Tells("AuthorizationPopup", "me@home.com");
    });
    player.Type("AuthorizationPopup/Box/Form/Password", "secret12");
    ScreenPlayer::PressEnter();
    player.AwaitScene(SceneId::Main);
    player.Await("Slot1/b_110");
}

TEST_F(LoginScreensTest, AGuestWhoLogsOutLosesHisBaseAsHeWasTold) {
    player.Enter();
    const auto gold = [] { return AppModel::ReadUser().Resources().Raw()->GoldMoney; };
    const double before = gold();
    // Marks the old base, so that the comparison at the end can tell it from the new one, which
    // starts with the former amount.
    player.server.Post("give", R"({"GoldMoney": 900})");
    AppViewModel::Forms()->Open(FormType::SettingsForm, FormNavigation::OpenTab(2));
    player.TapCaption("forms-settings-profile-logout");
    player.Tap("AlertPopup/Box/Answers/First");
    player.Await("AuthorizationPopup/Box/Ways/NewGame");
    player.TakeErrors();  // Ignore the errors of requests that were running when the session ended.
    // A registered player finds Continue here after his logout. A guest has no password to come
    // back with, so the way must not be offered.
    EXPECT_FALSE(ScreenPlayer::Shows("AuthorizationPopup/Box/Ways/Continue"));
    EXPECT_FALSE(ScreenPlayer::Shows("AuthorizationPopup/Box/Ways/Kept"));  // There is no progress left.
    player.Tap("AuthorizationPopup/Box/Ways/NewGame");
    player.AwaitScene(SceneId::Main);
    player.Await("Slot1/b_110");
    EXPECT_EQ(gold(), before);
}

TEST_F(LoginScreensTest, ABaseIsntBoundToAnAccountWithAWrongPassword) {
    player.Enter();
    // Opens the same LoginForm as a normal login, but for linking the current base to an existing
    // account. Success would turn the guest into a registered player, which the last check rules
    // out.
    AppViewModel::Forms()->Open(New<LoginState>(LoginState::Operation::LinkAccount));
    player.Type("LoginForm/Window/Content/Email/Input", "a@b.cd");
    player.Type("LoginForm/Window/Content/Password/Input", "abc");
    ScreenPlayer::PressEnter();
    player.Await("ErrorPopup/Box/Buttons/0");
    ScreenPlayer::PressEnter();  // This must not send the wrong password again, behind the message.
    Look("WrongPasswordForBinding");
    player.Tap("ErrorPopup/Box/Buttons/0");
    player.AwaitGone("ErrorPopup");
    // The asterisks match any method whose name contains ConnectToGlobalId. Now the server itself
    // fails, with HTTP status 500, instead of refusing the password.
    player.server.Post("faults", R"([{"Method": "*ConnectToGlobalId*", "Status": 500, "Count": 0}])");
    player.Type("LoginForm/Window/Content/Password/Input", "abc");
    ScreenPlayer::PressEnter();
    player.Await("ErrorPopup/Box/Copy");  // The support may need details about an error of the server.
    player.Tap("ErrorPopup/Box/Buttons/0");
    player.AwaitGone("ErrorPopup");
    EXPECT_TRUE(ScreenPlayer::Shows("LoginForm"));
    EXPECT_TRUE(AppModel::Auth().GetCurrent()->IsGuest());
}

TEST_F(LoginScreensTest, WhoeverPlaysOnTwoDevicesIsAskedBeforeHeGoesOn) {
    player.Enter();
    // Answers the error message and returns to the same base through the popup with the ways to
    // log in. Each part of the test ends the session in another way but needs the same way back.
    const auto logInAgain = [&] {
        player.Tap("ErrorPopup/Box/Buttons/0");
        player.Await("AuthorizationPopup/Box/Ways/Player/Name");
        player.Await("AuthorizationPopup/Box/Ways/Player/Name", "Fort Reyes");
        player.Tap("AuthorizationPopup/Box/Ways/Continue");
        player.AwaitScene(SceneId::Main);
        player.Await("Slot1/b_110");
    };
    // The client learns of the end only from its next request, which the tap on the boost sends.
    player.server.Post("session/end", "");
    player.Tap("Slot5/b_108/Boost");
    player.Await("ErrorPopup/Box/Buttons/0");
    Look("OtherDevice");
    logInAgain();
    // The boost was refused together with the old session. This error is expected, so the test
    // collects it here.
    player.AwaitError("BuyBoost");

    // On the map, the error already appears when the player moves the camera.
    const auto lookAround = [&] {
        auto& map = MainSceneManager::Map();
        // Moves the camera by 200 in both directions from the player's own position. No command is
        // sent, so the message must come from looking around alone.
        map.GoToPosition({map.UserPosition.Value().X + 200, map.UserPosition.Value().Y + 200});
        player.Await("ErrorPopup/Box/Buttons/0");
    };
    player.Tap("Buttons/Map");
    player.Await("Locations/Location/Upright");
    player.server.Post("session/end", "");
    // Waits until the client itself knows that the session is over. If the camera moved earlier,
    // the test couldn't tell which step brought up the message.
    player.Await(&GameCmdCoordinator::IsReplaced);
    lookAround();
    logInAgain();

    // After an update of the game, the error appears in the same way.
    player.Tap("Buttons/Map");
    player.Await("Locations/Location/Upright");
    // This fault hits each request and isn't taken back, so the test ends with the message instead
    // of logging in once more.
    player.server.Post("faults", R"([{"Method": "*", "Count": 0, "Code": -13}])");
    player.Await(&GameCmdCoordinator::IsOutdated);
    lookAround();
    player.TakeErrors();  // Ignore the errors of requests that were running when the session ended.
}

TEST_F(LoginScreensTest, AfterAnUpdateOfTheGameThePlayerLogsInAgain) {
    player.Enter();
    // The server must not run while its file is edited, since it could overwrite the change with
    // its own next save.
    player.server.Stop();
    // The saved game contains the hash of the content. Change this hash, so that the server finds other content than at
    // the last save.
    const auto path = player.folder.Path() + "/server.json";
    const std::string hashName = R"("configuration":")";
    std::string saved;
    // Reads up to a null character. The saved text contains none, so the whole file ends up in the
    // string.
    std::getline(std::ifstream(path.CStr()), saved, '\0');
    // Inserts the word right at the start of the value: "configuration":"ab12" becomes
    // "configuration":"formerab12".
    saved.insert(saved.find(hashName) + hashName.size(), "former");
    // The temporary stream is closed at the end of this statement, so the file is complete before
    // the server starts and reads it.
    std::ofstream(path.CStr()) << saved;
    player.server.Start();

    player.Tap("Slot5/b_108/Boost");
    player.Await("ErrorPopup/Box/Message", "The game has been updated. Please log in again.");
    Look("GameUpdated");
    player.Tap("ErrorPopup/Box/Buttons/0");
    player.AwaitScene(SceneId::Loading);
    player.AwaitScene(SceneId::Main);
    // The boost that was tapped before the login isn't repeated but reported as an error, so the
    // test has to tap it again below.
    player.AwaitError("BuyBoost");
    player.TakeErrors();  // Ignore the other requests that the server refused before the login.
    player.Tap("Slot5/b_108/Boost");
    // The button disappears once the boost has been bought, which shows that commands work again
    // after the login.
    player.AwaitGone("Slot5/b_108/Boost");
}

TEST_F(LoginScreensTest, TheLoginGoesOnOnceTheTermsAreAccepted) {
    player.Enter();
    // At first, the server also refuses the answer. So the player must accept the terms twice.
    player.server.Post("faults", R"([{"Method": "SignIn2", "Code": -16, "Message": "[1]"},
                                     {"Method": "UserAgreement.Accept", "Code": -16, "Message": "[1]"}])");
    Service<ILoginManager>()->RequestRestart(LoginParams::Default());
    player.AwaitScene(SceneId::Loading);
    player.Tap("GlobalDataProtectionPopup/Box/Answers/Accept");
    // The refused answer brings the popup back, and this tap accepts the terms for the second
    // time.
    player.Tap("GlobalDataProtectionPopup/Box/Answers/Accept");
    player.AwaitScene(SceneId::Main);
    player.Await("Slot1/b_110");
}

TEST_F(LoginScreensTest, WhoeverTurnsToTheSupportCanLogInAfterwards) {
    // A program that honours this variable runs the command "true" instead of a browser, which
    // does nothing and reports success.
    setenv("BROWSER", "true", 1);  // Prevents that a browser opens.
    player.Enter();
    player.server.Post("faults", R"([{"Method": "SignIn2", "Code": -16, "Message": "[1]"}])");
    Service<ILoginManager>()->RequestRestart(LoginParams::Default());
    player.Await("GlobalDataProtectionPopup/Box/Answers/Accept");
    // Dispatches the request for support directly, while the login still waits for the terms. This
    // wait must end, or the login that follows couldn't begin.
    StaticEvent::DispatchEnqueue(GlobalEventNeedSupport{});
    player.Tap("AuthorizationPopup/Box/Ways/Continue");
    player.AwaitScene(SceneId::Main);
    player.Await("Slot1/b_110");
}

TEST_F(LoginScreensTest, ASideServiceThatFindsTheClientTooOldLetsThePlayerGoOn) {
    player.Enter();
    int told = 0, answered = 0;
    // Declared after the counter, so it is destroyed before the variable to which its callback
    // refers.
    EventSubscriber subscriber;
    subscriber.Subscribe(AppView::Current()->Errors().ErrorOccurred, [&] { ++told; });
    GlobalEventHttpCmdError error;
    error.Tag = "Ratings";
    error.Message = New<CmdErrorMessage>();
    error.FaultDto = New<FaultDto>(static_cast<int32_t>(ErrorCode::Generic_InvalidClientVersion));
    error.Buttons = ErrorDialogResult::Continue;
    // The comparison counts as 1 or 0, so only the answer Continue raises the counter. Any other
    // result would leave it at 0 and the last wait would fail.
    error.ResultProcessingAction = [&](ErrorDialogResult result) { answered += result == ErrorDialogResult::Continue; };
    StaticEvent::DispatchEnqueue(error);
    // The error itself asks only for Continue, but the message shows a second button. The first
    // one must still let the player go on.
    player.Await("ErrorPopup/Box/Buttons/1");
    EXPECT_EQ(told, 1);
    Look("TooOld");
    player.Tap("ErrorPopup/Box/Buttons/0");
    player.Await([&] { return answered == 1; });
}

TEST_F(LoginScreensTest, ALostConnectionIsReportedOnce) {
    player.Enter();
    // Takes the event by value and as any type, so the same lines serve both kinds of errors and
    // each call fills a fresh one.
    const auto report = [](auto error) {
        error.Message = New<CmdErrorMessage>();
        error.Message->MainMessage = "Lost";
        error.Message->ErrorMessageType = ErrorType::Connection;
        StaticEvent::DispatchEnqueue(error);
    };
    int told = 0;
    EventSubscriber subscriber;
    subscriber.Subscribe(AppView::Current()->Errors().ErrorOccurred, [&] { ++told; });
    report(GlobalEventGameCmdError());
    // The second error arrives before the first has been answered, so it must not bring up a
    // message of its own.
    report(GlobalEventGameCmdError());
    player.Await("ErrorPopup/Box/Buttons/0");
    EXPECT_EQ(told, 1);
    // The player can close the message even while the screen is blocked.
    AppViewModel::WaitingView()->SetWaitingView(UserEditState::Blocked);
    player.Await("Cover/Sign");
    Look("ConnectionLost");
    // Taps a place on the screen instead of naming the button, so the tap would fail to close the
    // message if the cover caught it.
    ScreenPlayer::TapAt(ScreenPlayer::PlaceOf("ErrorPopup/Box/Buttons/0"));
    player.AwaitGone("ErrorPopup");
    // The earlier message has been closed, so the same error is reported again. The counter is now
    // 2.
    report(GlobalEventGameCmdError());
    player.Await("ErrorPopup/Box/Buttons/0");
    ScreenPlayer::PressBack();
    player.AwaitGone("ErrorPopup");
    AppViewModel::WaitingView()->SetWaitingView(UserEditState::Unblocked);
    // An error of the login always gets its own message, because the login waits for the player's answer.
    report(GlobalEventGameCmdError());
    report(GlobalEventHttpCmdError());
    // Two messages are waiting, one for each of the two errors, so the button has to be tapped
    // twice. They raise the counter from 2 to 4.
    for (int i = 0; i < 2; ++i) player.Tap("ErrorPopup/Box/Buttons/0");
    player.AwaitGone("ErrorPopup");
    EXPECT_EQ(told, 4);
}

TEST_F(LoginScreensTest, DevelopersTryOutNotifications) {
    player.Enter();
    // The settings are shared by the whole process, so the last line of the test turns the tools
    // off again.
    BuildSettings::Instance()->DeveloperTools = 1;
    AppViewModel::Forms()->Open(FormType::SettingsForm, FormNavigation::OpenTab(4));
    player.Tap("SettingsForm/Pages/About/Content/Developers");
    player.Await("DevelopmentPopup/Box/Page/Scroll/Content/0/Run");
    Look("Development");
    const auto servers = BuildSettingsConfig::LoginServers();
    const int32_t current = servers->CurrentIndex;
    ASSERT_EQ(servers->ServerNames[0], "Production");
    // The empty address is rejected at once. The other one first asks for a confirmation and then
    // fails, because nothing listens on that port.
    for (const char* address : {"", "http://127.0.0.1:1/auth"}) {
        servers->AuthServerUrls[0] = address;
        player.Tap("DevelopmentPopup/Box/Server/Chosen");
        player.Tap("DevelopmentPopup/Box/Server/Choice/0");
        if (*address) player.Tap("AlertPopup/Box/Answers/First");
        player.Await([&] {
            return player.Shows("AlertPopup") &&
                   player.Tells("AlertPopup", *address ? "It doesn't answer." : "It has no address.");
        });
        player.Tap("AlertPopup/Box/Answers/First");
        player.AwaitGone("AlertPopup");
        // A server that can't be used must not be chosen, so the index stays the same in both
        // passes.
        EXPECT_EQ(servers->CurrentIndex, current);
    }
    servers->AuthServerUrls[0] = "";
    player.Tap("DevelopmentPopup/Box/Page/Scroll/Content/0/Run");
    player.Await("NotificationDevelopmentPopup/Box/Page/Scroll/Content/2/Run");
    Look("DevelopmentNotifications");
    player.Tap("NotificationDevelopmentPopup/Box/Page/Scroll/Content/2/Run");
    AppViewModel::CloseAllPopups();  // The notification waits until all popups are closed.
    player.Await("TopNotificationPopup/Banner/Line/Text");
    // These popups are opened by their type alone, without any data, and each must still get as
    // far as a picture.
    for (const auto popup : {PopupType::LocalNotificationDevelopmentPopup, PopupType::ForceLoginPopup,
                             PopupType::CrossPromoPopup, PopupType::ViberFriendsPopup}) {
        AppViewModel::CloseAllPopups();
        AppViewModel::Popups()->Open(popup);
        Look(("Popup" + std::string(ToString(popup).View())).c_str());
    }
    // The next three screens need data. The buttons of the developers' page create this data and open the screens.
    for (const auto& [button, opened] : {std::pair{"8/Run", "FutureCityWelcomePopup"}, {"9/Run", "JoinAcademyPopup"},
                                         {"10/Run", "CvcTournamentForm"}}) {
        AppViewModel::CloseAllPopups();
        // Closing all popups has also closed the developers' page, so each round opens it again
        // before its button can be tapped.
        AppViewModel::Popups()->Open(PopupType::DevelopmentPopup);
        player.Tap(std::string("DevelopmentPopup/Box/Page/Scroll/Content/") + button);
        player.Await(opened);
        player.PlayFrames(10);
        // The wait above shows that the screen has opened. After ten more frames, this check shows
        // that it hasn't closed again by itself.
        EXPECT_TRUE(player.Shows(opened)) << opened;
    }
    BuildSettings::Instance()->DeveloperTools = 0;
}

}
}
