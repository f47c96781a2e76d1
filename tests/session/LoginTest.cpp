/*
 * Runs the client's whole login against a sandbox server and checks what it leaves behind: the
 * active model, the stored accounts and the caches. The fixture can restart the program while the
 * files stay, or wipe the accounts to play a new device. Many tests are therefore a sequence of
 * login, disturbance, restart and another login. The disturbances come from the server, which can
 * be told to fail, to falsify an answer or to redirect, and from files that are damaged,
 * unreadable or can't be written.
 */
#include "session/login/LoginFlow.h"

#include "core/AppModel.h"
#include "core/CoreFixture.h"
#include "core/EventSubscriber.h"
#include "core/Locator.h"
#include "core/settings/BuildSettings.h"
#include "model/commands/RequestResponseManager.h"
#include "model/config/StaticData.h"
#include "model/config/caches/ManifestCache.h"
#include "model/config/caches/StaticDataCache.h"
#include "model/config/manifest/VersionedManifest.h"
#include "model/map/LocationWrapper.h"
#include "model/map/UserNoteManager.h"
#include "model/messages/SetUserLocaleCmd.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "net/CmdErrorMessage.h"
#include "net/FaultDto.h"
#include "platform/DeviceFixture.h"
#include "services/accounts/AccountStore.h"
#include "services/accounts/AuthManager.h"
#include "services/accounts/ClientData.h"
#include "services/accounts/CommonSocialData.h"
#include "services/accounts/DeviceAuthAction.h"
#include "services/accounts/DeviceAuthState.h"
#include "services/accounts/UserAgreementToken.h"
#include "services/accounts/UserSocialData.h"
#include "services/errors/CmdErrorEvents.h"
#include "services/game/GameCmdCoordinator.h"
#include "services/settings/DeviceData.h"
#include "services/settings/GameServerSettings.h"
#include "services/settings/LanguageHelper.h"
#include "services/settings/LoginSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/text/Localized.h"
#include "services/text/LocalizerWrapper.h"
#include "session/login/AuthCommands.h"
#include "session/login/SignInCommands.h"
#include "support/EndModel.h"
#include "support/FullPreferences.h"
#include "support/SandboxServer.h"
#include "support/TestFolder.h"
#include "system/FileAccess.h"

namespace vantrel {

namespace {

TEST(AuthenticateCmdTest, TellsEmailsAndPasswords) {
    // The cases lie at the borders. The empty text passes both checks, and "a@@b.c" does too. An
    // e-mail address needs something before the @ and a dot with text on both sides after it, so
    // "a.b@cdef" can only be a password. Blanks, quotation marks and Cyrillic letters are refused
    // by both checks.
    const struct {
        const char* text;
        bool isEmail;
        bool isPassword;
    } cases[] = {
        {"", true, true},         {"a@b.c", true, false},     {"a@@b.c", true, true}, {"@b.c", false, false},
        {"a@.cd", false, false},  {"a.b@cdef", false, true},  {"a@b.", false, false}, {"secret", false, true},
        {"sec ret", false, false}, {"sec\"ret", false, false}, {"пароль", false, false},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(AuthenticateCmd::IsEmail(c.text), c.isEmail) << c.text;
        EXPECT_EQ(AuthenticateCmd::IsPassword(c.text), c.isPassword) << c.text;
    }
}

class LoginTest : public CoreFixture {
protected:
    LoginTest() { StartProgram(); }
    // The model ends here, while the server and the folder still exist. As members, they are
    // destroyed only after this body.
    ~LoginTest() override { EndModel(); }

    /// Simulates a restart of the client.
    void StartProgram() {
        // The constructor calls this too, but in a restart a model may still be active, and it
        // must end before the locator is initialized again.
        EndModel();
        Locator::Initialize();
        auto& settings = AppModel::Settings();
        auto device = New<DeviceData>();
        device->AppClientVersion = "1.0";
        settings.SetDevice(device);
        settings.SetLogin(New<LoginSettings>(server.AuthUrl(), server.BundleServiceUrl()));
        settings.SetGameServer(New<GameServerSettings>("1", "en-US"));
        // The stored accounts are found under a key that contains the name of the login server, so
        // the login settings must be in place before this call.
        AppModel::Auth().Initialize();
    }

    /// Logs in and waits for the end. Returns the fault, or null if the login succeeded.
    Ref<FaultDto> LogIn(const Ref<LoginParams>& params = LoginParams::Default()) {
        const auto cmd = LoginFlow::MakeCmd(params);
        Run(cmd);
        return cmd->FaultDto;
    }

    /// Executes a command and waits for its end. Returns true if it succeeded.
    bool Run(const auto& cmd) {
        bool isOver = false, isOk = false;
        cmd->IfOk([&] { isOk = true; })->IfFinished([&] { isOver = true; })->Execute();
        // The callbacks refer to local variables, so the function must not return before the
        // command is over. IfFinished also covers a failed command, which leaves isOk false.
        Await([&] { return isOver; });
        return isOk;
    }

    /// Returns the key of the preferences under which the accounts of the current login server are stored.
    static String StateKey() { return "AuthManager.State." + AppModel::Settings().Login()->Name; }

    /// Simulates a new device.
    void ForgetEverything() {
        // The accounts are stored in the preferences and in a copy beside them. Either would bring
        // the old account back, so both must go.
        folder.Preferences->DeleteAll();
        folder.Preferences->Save();
        AccountStore::DeleteCopies();
    }

    SandboxServer server;
    TestFolder folder;
};

TEST_F(LoginTest, StartsTheModelAndComesBackToTheSameAccount) {
    // LogIn returns the fault, so a false value means success here and in the other tests.
    ASSERT_FALSE(LogIn());
    EXPECT_TRUE(AppModel::IsActive());
    const int64_t id = AppModel::UserId();
    EXPECT_EQ(AppModel::ReadUser().Id(), id);
    EXPECT_TRUE(StaticData::Current());
    EXPECT_TRUE(AppModel::Auth().IsAuthenticated());
    // The preferences contain the keys of the accounts only in encrypted form.
    EXPECT_FALSE(folder.Preferences->GetString(StateKey()).Contains("\"a\""));

    StartProgram();
    // The account is known before the second login, so it comes from what the first one stored.
    EXPECT_EQ(AppModel::Auth().GetCurrent()->Credentials->Id, id);
    ASSERT_FALSE(LogIn());
    EXPECT_EQ(AppModel::UserId(), id);
    // The client sent the hash of its stored configuration, and the server accepted it.
    EXPECT_NE(server.Get("log").find("SignIn2"), std::string::npos);
    EXPECT_TRUE(errors.empty()) << errors.front();
}

TEST_F(LoginTest, BringsTextsOfTheServerWhatIsAnnouncedAndWhatTheRadarSees) {
    const auto texts = New<LocalizerWrapper>(Culture::Invariant());
    // The server's texts end up in the installed localizer, so it is set up before the login.
    texts->Init("en");
    Localizer::Init(texts);
    ASSERT_FALSE(LogIn());
    EXPECT_EQ(Localizer::SafeLocalize("server-name"), "Sandbox");
    EXPECT_EQ(AppModel::ReadUser().GlobalEvents().UpcomingGlobalEventQuests().Count(), 1);
    const auto found = [] { return AppModel::ReadUser().Locations().CachedRadarLocationsIds; };
    // The radar's findings may arrive after the login has ended.
    Await([&] { return !found().IsNullOrEmpty(); });
    EXPECT_THAT(found(), testing::Contains(2001));
    // The client also loads the author of a letter, which is the headquarters.
    Await([] { return AppModel::UserNotes().Contains(0); });
    // The localizer is global and would otherwise stay in place for the tests that follow.
    Localizer::Init(nullptr);
}

TEST_F(LoginTest, SucceedsWhateverBecomesOfTheReports) {
    ScriptedDevice device;
    device.AddClass("com.orvandi.notifications.logs.NotificationTrackingHelper");
    // Each call to this class throws, whereas the class added above works. The login must get past
    // both.
    device.device->SetClass("com.orvandi.notifications.rich.RichNotificationHelper",
                            New<DeviceObject>([](const String&, std::span<const Value>) -> Value {
                                throw DeviceException("out of order");
                            }));
    ASSERT_FALSE(LogIn());
    EXPECT_TRUE(AppModel::IsActive());
    // The failure is reported exactly once, but it doesn't become a fault of the login.
    EXPECT_EQ(errors, std::vector<std::string>{"Failed to set up rich notifications"});
    EXPECT_TRUE(AppModel::ServerRequestResponse().SessionStartTime());
    EXPECT_TRUE(AppModel::Settings().Local.IsExist("AdvertisingManager.firstLoginFromDevice"));
    EXPECT_FALSE(device.calls.empty());
}

TEST_F(LoginTest, TheSignInTellsTheAdvertisingIdThatCameMeanwhile) {
    ScriptedDevice device;
    device.AddClass("com.orvandi.deviceinfo.DeviceInfo");
    device.answers = {{"GetLocale", Value::Of("en_US")}, {"GetXDPI", Value::Of(1.f)}, {"GetYDPI", Value::Of(1.f)}};
    DeviceManager::DataProvider()->Initialize(nullptr, nullptr);
    // Builds a new sign-in without sending it, so that its request shows what the client knows at
    // that moment.
    const auto signIn = [] {
        return New<SignInCmd>(nullptr, SocialInvitationNetworkId::Unknown, List<String>::New())->Request()->Dto;
    };
    EXPECT_TRUE(signIn()->UrlParams.IsNull());
    device.device->SendMessage("DeviceNotificationsReceiver", "OnAdvertisingInfoReceived", R"({"Id":"ab-cd-ef"})");
    Frame();
    // The id is sent without its hyphens and in upper case: "ab-cd-ef" becomes "ABCDEF".
    EXPECT_EQ(signIn()->UrlParams, "AID=ABCDEF");
}

TEST_F(LoginTest, KeepsWhatThePlayerChoosesForHisAccount) {
    ASSERT_FALSE(LogIn());
    // Only success ends this wait, so the checks after each call can count on the command's
    // effect.
    const auto run = [this](auto cmd) {
        bool isOver = false;
        cmd->IfOk([&] { isOver = true; })->Execute();
        Await([&] { return isOver; });
    };
    auto& settings = AppModel::Settings();
    run(New<SetAllowShowProfileCmd>(false));
    EXPECT_TRUE(settings.SocialUser()->Data->IncognitoMode);
    // Some servers require that the player confirms the address first.
    server.Post("faults", R"([{"Method": "ConnectToGlobalId", "Lie": "o.c"}])");
    run(New<ConnectToGlobalIdCmd>("new@address.com", "secret", true));
    EXPECT_FALSE(settings.SocialUser()->Data->IsApproved);
    // The fault applied to one answer only. The same command now finds the address confirmed.
    run(New<ConnectToGlobalIdCmd>("new@address.com", "secret", true));
    EXPECT_TRUE(settings.SocialUser()->Data->IsApproved);
    run(New<AcceptUserAgreementCmd>(List<UserAgreement>{UserAgreement::ProcessingPersonalDataEu}));
    ASSERT_TRUE(settings.UserAgreementToken());
    EXPECT_EQ(settings.UserAgreementToken()->UserId, settings.GameServer()->Credentials()->UserSocialId);
    EXPECT_TRUE(folder.Preferences->GetString("UserAgreementTokenKey").Contains("agreed-"));

    StartProgram();
    ASSERT_FALSE(LogIn());
    // The restart has set up the settings anew, so the choice must have been kept outside of them.
    EXPECT_TRUE(AppModel::Settings().SocialUser()->Data->IncognitoMode);
}

TEST_F(LoginTest, TellsWhichStepFailed) {
    server.Stop();
    const auto fault = LogIn();
    ASSERT_TRUE(fault);
    // The fault of the login wraps a LoginException, whose Source names the step that failed. With
    // the server gone, that is already the loading of the bundles.
    const auto* failure = fault->Exception.As<LoginException>();
    ASSERT_TRUE(failure);
    EXPECT_EQ(failure->Source, ErrorSource::Bundles);
    EXPECT_FALSE(AppModel::IsActive());
}

TEST_F(LoginTest, GetsAnewWhatTheDeviceHasDamaged) {
    ASSERT_FALSE(LogIn());
    // The files keep their names but lose all but 9 bytes, so the client can notice the damage
    // only by their content or size. The login after the restart must replace them.
    for (const auto& name : folder.Files->FilesIn(folder.Files->DataFolder()))
        if (name.StartsWith("static-") || name.StartsWith("manifest-"))
            std::filesystem::resize_file(JoinPath(folder.Files->DataFolder(), name).CStr(), 9);
    StartProgram();
    EXPECT_FALSE(LogIn());
}

/// A server can answer the sign-in with the address of another server. The client then signs in to that server.
TEST_F(LoginTest, FollowsTheServerToAnotherAddress) {
    const SandboxServer other;
    server.Post("redirect", R"({"Address":"127.0.0.1:)" + std::to_string(other.Port()) + R"("})");
    EXPECT_FALSE(LogIn());
    EXPECT_TRUE(AppModel::IsActive());
    // An active model alone would also fit a client that had ignored the redirection. The other
    // server's log shows that the sign-in arrived there.
    EXPECT_NE(other.Get("log").find("SignIn2"), std::string::npos);
}

/// An incomplete answer may make the login fail. It must not crash the client or prevent the next login.
TEST_F(LoginTest, SurvivesAnswersThatLackSomething) {
    for (const char* member : {"s.sot", "s.yd", "s", "l.t", "l.u", "l"}) {
        server.Post("faults", std::string(R"([{"Method": "SignIn2", "Lie": ")") + member + R"("}])");
        // The result is left open on purpose, since the client may be able to do without the
        // member. Only the next login has to succeed.
        LogIn();
        if (AppModel::IsActive()) AppModel::Stop();
        EXPECT_FALSE(LogIn()) << member;
        // Removes the stored configuration so that each round starts without one.
        for (const auto& name : folder.Files->FilesIn(folder.Files->DataFolder()))
            if (name.StartsWith("static")) folder.Files->Delete(JoinPath(folder.Files->DataFolder(), name));
        StartProgram();
    }
}

TEST_F(LoginTest, SurvivesAccountsThatLackSomething) {
    for (const char* member : {"a.0.r.u.c.s", "a.0.r.u.c", "a.0.r.u.h", "a.0.r.u.g.c", "a.0.r.u.g", "a.0.r.u", "a.0.r",
                               "a.1.c", "a", "o.s.a", "o.s", "o"}) {
        // Without this, an account from the previous round could help the login along and hide the
        // effect of the incomplete answer.
        ForgetEverything();
        StartProgram();
        server.Post("faults", std::string(R"([{"Method": "AuthenticateExtended", "Lie": ")") + member + R"("}])");
        LogIn();
        if (AppModel::IsActive()) AppModel::Stop();
        // The restart makes the client read back whatever the incomplete answer has left in its
        // storage. That must not block the next login.
        StartProgram();
        const auto fault = LogIn();
        // The message is evaluated only if the check fails, and then the fault isn't null.
        EXPECT_FALSE(fault) << member << ": " << fault->ToString().View();
    }
}

/// Without an error, the player would wait forever.
TEST_F(LoginTest, EndsWhenTheServiceAsksForWhatCantBeDone) {
    int told = 0;
    EventSubscriber subscriber;
    subscriber.Subscribe<GlobalEventHttpCmdError>("Test", [&](const auto&) { ++told; });
    server.Post("faults", R"([{"Method": "ProcessAction", "Status": 500}])");
    for (const char* action : {"null", R"({"t": 2, "n": {"h": "x"}})", R"({"t": 100, "s": {"d": "x"}})"}) {
        server.Post("authentication", std::string(R"({"a": [)") + action + "]}");
        const auto fault = LogIn();
        // If the login succeeds against expectation, the fault is null. The pointer then stays
        // null as well, and the assertion reports it.
        const auto* failure = fault ? fault->Exception.As<LoginException>() : nullptr;
        ASSERT_TRUE(failure && failure->Fault) << action;
        EXPECT_TRUE(failure->Fault->Exception) << action;  // The error contains its cause.
        if (AppModel::IsActive()) AppModel::Stop();
    }
    EXPECT_EQ(told, 0);  // the caller of the login shows the error
    // The prepared answer served the last login of the loop. This one gets a normal answer again.
    EXPECT_FALSE(LogIn());
    AppModel::Stop();

    // The login continues with the earlier answer of the player.
    int asked = 0;
    subscriber.Subscribe<GlobalEventAskQuestion>("Test", [&](const GlobalEventAskQuestion& question) {
        // Answers at once with the first option, the only one that the server offers below.
        ++asked;
        question.ResultCallback(question.Params->Options[0]);
    });
    server.Post("faults", R"([{"Method": "ProcessAction", "Status": 500}])");
    server.Post("authentication",
                R"({"a": [{"t": 20, "q": {"i": 1, "o": [{"i": 1, "r": true}]}}, {"t": 100, "s": {"d": "x"}}]})");
    EXPECT_FALSE(LogIn());
    // The failed step after the question must not make the client ask a second time.
    EXPECT_EQ(asked, 1);
}

TEST_F(LoginTest, EachLoginServerLearnsOnlyOfItsOwnAccounts) {
    auto& auth = AppModel::Auth();
    const auto login = AppModel::Settings().Login();
    ASSERT_FALSE(LogIn());
    const auto key = auth.GetCurrent()->Credentials->AuthKey;
    Frame();
    EXPECT_EQ(auth.ClientData()->LastSuccessfulLogins.Count(), 1);
    // The caches are kept per login server too, under the same name as the accounts.
    EXPECT_EQ(StaticDataCache(login->Name).Items().Count(), 1);
    EXPECT_EQ(ManifestCache(login->Name).Items().Count(), 1);

    // The accounts follow the changed settings only with Load, which now looks under another name
    // and finds nothing. Going back to the first settings brings the same key again, so the change
    // of server has deleted nothing.
    AppModel::Settings().SetLogin(New<LoginSettings>("http://elsewhere/auth", "http://elsewhere/bundles"));
    auth.Load();
    EXPECT_FALSE(auth.State());
    EXPECT_EQ(auth.ClientData()->LastSuccessfulLogins.Count(), 0);

    AppModel::Settings().SetLogin(login);
    auth.Load();
    EXPECT_EQ(auth.GetCurrent()->Credentials->AuthKey, key);
}

/// The old keys contain no login server. Trial servers didn't exist then, so they have no old accounts.
TEST_F(LoginTest, FindsAccountsOfOldVersionsUnlessTheServerIsForTrials) {
    const struct {
        const char *key, *record;
        std::string account, login;  // the keys of the current account and of the last successful login
    } cases[] = {
        {"AuthManager.State", R"({"c": 2100, "u": {"2100": {"g": {"c": {"i": 7, "a": "old"}}}}})", "old", ""},
        {"AuthenticateCmd_0", R"({"i": 7, "a": "old"})", "old", ""},
        {"AuthenticateCmd_ClientDataKey", R"({"l": [{"c": {"i": 7, "a": "old"}}]})", "", "old"},
        {"AuthenticateCmd_ClientDataKey", R"({"l": null, "a": [{"i": 7, "a": "old"}]})", "", "old"},
    };
    // This is a reference into the current configuration, so the exchange below changes the id for
    // the whole program. The usual value is put back after the loops.
    int32_t& application = BuildSettingsConfig::CurrentConfig()->ApplicationId;
    const int32_t usualApplication = std::exchange(application, 24);
    const auto servers = New<LoginServers>();
    const auto& auth = AppModel::Auth();
    // A missing user gives an empty string, so it can be compared with the empty expectations in
    // the table.
    const auto keyOf = [](const Ref<DeviceUser>& user) { return std::string(user ? user->Credentials->AuthKey : ""); };
    for (const auto& c : cases)
        for (const char* server : {"Local", "Production"}) {
            // Otherwise the records of earlier rounds would be found as well.
            ForgetEverything();
            folder.Preferences->SetString(c.key, c.record);
            servers->SetName(server);
            AppModel::Settings().SetLogin(New<LoginSettings>(*servers));
            AppModel::Auth().Initialize();
            // The first row, for example, must give "old" for the current account and nothing for
            // the last login. For a local server, both must be empty.
            EXPECT_EQ(keyOf(auth.GetCurrent()), servers->IsLocal() ? "" : c.account) << c.record << server;
            EXPECT_EQ(keyOf(auth.ClientData()->LastSuccessfulLogins.FirstOrDefault()),
                      servers->IsLocal() ? "" : c.login) << c.record << server;
        }
    application = usualApplication;
}

TEST_F(LoginTest, GetsAnewWhatNobodyCanPlayWith) {
    ASSERT_FALSE(LogIn());
    ManifestCache manifests(AppModel::Settings().Login()->Name);
    // The empty manifest is stored under the hash of the real one, so its hash alone doesn't give
    // it away.
    manifests.Save(manifests.GetHash(), New<VersionedManifest>());
    StaticDataCache cache(AppModel::Settings().Login()->Name);
    const auto hash = cache.Items()[0]->Hash;
    // The real entry is removed before the empty data takes its place under the same hash.
    cache.Forget(hash);
    cache.Save(hash, New<StaticData>());
    StartProgram();
    EXPECT_FALSE(LogIn());
    // The second restart shows that the login has replaced the useless entries with usable ones.
    StartProgram();
    EXPECT_FALSE(LogIn());
    EXPECT_EQ(server.Get("log").find("refused"), std::string::npos);
}

TEST_F(LoginTest, SpeaksTheLanguageOfTheAccount) {
    // German must be among the supported languages, because the account is switched to it below.
    LanguageHelper::UpdateSupportedLanguages({Language::English, Language::German});
    ASSERT_FALSE(LogIn());
    bool isOver = false;
    New<SetUserLocaleCmd>("de-DE")->IfOk([&] { isOver = true; })->Execute();
    Await([&] { return isOver; });
    // From here on the device knows neither the account nor its language, so the German texts can
    // only come with the login.
    ForgetEverything();
    StartProgram();
    LocalizerWrapper::Install(nullptr);
    EXPECT_EQ(Localized("global-app_back"), "Back");
    ASSERT_FALSE(LogIn());
    EXPECT_EQ(Localized("global-app_back"), "Zurück");
    EXPECT_EQ(AppModel::GetCurrentLanguage(), Language::German);
    StartProgram();
    LocalizerWrapper::Install(nullptr);
    // Now the language is remembered on the device: the texts are German before any login.
    EXPECT_EQ(Localized("global-app_back"), "Zurück");
    Localizer::Init(nullptr);
}

TEST_F(LoginTest, KeepsAccountsThatCantBeOpenedNow) {
    ASSERT_FALSE(LogIn());
    const auto id = AppModel::UserId();
    const std::filesystem::path key((folder.Files->DataFolder() + "/accounts.key").CStr());
    const auto away = key.parent_path() / "away";
    std::filesystem::rename(key, away);
    std::filesystem::create_symlink(key, key);  // This link points to itself, so the file can't be read.
    StartProgram();
    const auto fault = LogIn();
    // A key that can't be read now may be readable later. The login must therefore fail instead of
    // putting a new account in place of the old one.
    ASSERT_TRUE(fault && fault->Exception.As<LoginException>());
    EXPECT_TRUE(fault->Message.Contains("accounts.key")) << fault->Message.View();
    // Renaming replaces the link itself, not what it points to. The original key is back, and the
    // next login finds the old account without a restart.
    std::filesystem::rename(away, key);
    ASSERT_FALSE(LogIn());
    EXPECT_EQ(AppModel::UserId(), id);

    // The player can still log in if both copies are damaged.
    std::filesystem::resize_file(key, 0);
    std::filesystem::resize_file(std::string(folder.Files->DataFolder()) + "/accounts.copy.key", 0);
    StartProgram();
    // Empty key files count as damaged, so there is no state. The login below creates one, and the
    // start after it must find it.
    EXPECT_FALSE(AppModel::Auth().HasState());
    ASSERT_FALSE(LogIn());
    StartProgram();
    EXPECT_TRUE(AppModel::Auth().HasState());
}

TEST_F(LoginTest, OneDamagedFileLosesNoAccount) {
    ASSERT_FALSE(LogIn());
    const auto account = AppModel::Auth().GetCurrent()->Credentials->AuthKey;
    // Older versions stored no copy. The next start adds it.
    AccountStore::DeleteCopies();
    StartProgram();
    const auto path = [&](const char* file) { return folder.Files->DataFolder() + "/" + file; };
    auto preferences = ReadFile(path("preferences"));
    const auto record = preferences.find('\t', preferences.find("AuthManager.State."));
    // Changes one character inside the stored value, which begins after the tab. An A becomes a B,
    // and anything else becomes an A, so the character differs in any case while the length stays
    // the same.
    preferences[record + 50] = preferences[record + 50] == 'A' ? 'B' : 'A';
    // The rounds build on each other. Each damages one file, and the start must restore it from
    // the other copy, because a later round relies on it. For example, the last round empties
    // accounts.key right after accounts.copy.key was damaged, so it passes only if the copy has
    // been repaired in between.
    const struct {
        const char* file;
        std::string content;
    } cases[] = {
        {"accounts.key", "short"},
        {"accounts.key", std::string(32, '\0')},
        {"preferences", preferences},
        {"preferences", ""},
        {"accounts.copy", "damaged"},
        {"accounts.key", ""},
        {"accounts.copy.key", std::string(32, '\0')},
        {"accounts.key", ""},
    };
    for (const auto& c : cases) {
        WriteFile(path(c.file), c.content, Keeping::Replace);
        // The preferences opened earlier may still hold the undamaged content, so the file is
        // opened afresh. Using puts the new object in place for this round only.
        const Using<IPreferences> next(OpenPreferences(path("preferences")));
        StartProgram();
        ASSERT_TRUE(AppModel::Auth().GetCurrent()) << c.file;
        EXPECT_EQ(AppModel::Auth().GetCurrent()->Credentials->AuthKey, account) << c.file;
    }
}

TEST_F(LoginTest, OnlyANewAccountNeedsRoomOnTheDisk) {
    const auto tell = [](const FaultDto& fault) { return AppModel::Errors().GetMessage(fault, ErrorSource::Auth); };
    const auto texts = New<LocalizerWrapper>(Culture::Invariant());
    texts->Init("en");
    Localizer::Init(texts);
    {
        // These preferences stand in for the real ones until the block ends. There is no account
        // yet, so the login can't go on without storing one.
        const Using<IPreferences> full{New<FullPreferences>(folder.Preferences)};
        const auto fault = LogIn();
        ASSERT_TRUE(fault);
        const auto* failure = fault->Exception.As<LoginException>();
        ASSERT_TRUE(failure);
        EXPECT_TRUE(tell(*failure->Fault)->MainMessage.Contains("out of storage")) << failure->Fault->Message.View();
    }
    // With the real preferences back, the account is created and stored. After the restart, the
    // login only has to find it again, so it succeeds although nothing more can be stored.
    ASSERT_FALSE(LogIn());
    StartProgram();
    const Using<IPreferences> full{New<FullPreferences>(folder.Preferences)};
    const auto fault = LogIn();
    ASSERT_FALSE(fault) << fault->Message.View();
    EXPECT_TRUE(AppModel::IsActive());
    String warning;
    EventSubscriber subscriber;
    subscriber.Subscribe<GlobalEventHttpCmdError>("Test", [&](const auto& e) { warning = e.Message->MainMessage; });
    // The login itself stayed silent about the unstored state. The warning is raised by this call
    // and reaches the subscriber with the next frame.
    AppModel::Auth().WarnOfUnstored();
    Frame();
    EXPECT_TRUE(warning.ViewOrEmpty().find("out of storage") != std::string_view::npos);
    // There is no warning if the state could be stored in the end.
    warning = nullptr;
    // This attempt fails, because the full preferences are still in place. The second one, with
    // the real preferences, succeeds and removes the reason for a warning.
    AppModel::Auth().SaveState();
    const Using<IPreferences> free{folder.Preferences};
    AppModel::Auth().SaveState();
    AppModel::Auth().WarnOfUnstored();
    Frame();
    EXPECT_TRUE(warning.IsNull());
    Localizer::Init(nullptr);
}

TEST_F(LoginTest, WhoLogsOutNeedsNoRoomOnTheDisk) {
    ASSERT_FALSE(LogIn());
    ASSERT_TRUE(Run(New<ConnectToGlobalIdCmd>("new@address.com", "secret", true)));
    // Nothing can be stored from here on, yet the logout must report success.
    const Using<IPreferences> full{New<FullPreferences>(folder.Preferences)};
    EXPECT_TRUE(Run(New<LogoutCmd>()));
    GameCmdCoordinator::AbortCommands();  // The next login does this too.
}

/// Without the error, the next start would lose the keys of the account.
TEST_F(LoginTest, FailsWhenTheAccountCantBeKept) {
    // A directory that isn't empty takes the place of the key file, so the file can't be written,
    // and removing the obstacle as if it were a file fails too.
    std::filesystem::create_directories((folder.Files->DataFolder() + "/accounts.key/taken").CStr());
    const auto fault = LogIn();
    ASSERT_TRUE(fault);
    const auto* failure = fault->Exception.As<LoginException>();
    ASSERT_TRUE(failure);
    // The failure is assigned to the authentication, unlike that of a stopped server, which
    // already appears at the bundles.
    EXPECT_EQ(failure->Source, ErrorSource::Auth);
    EXPECT_TRUE(failure->Fault->Message.Contains("accounts.key")) << failure->Fault->Message.View();
    EXPECT_FALSE(AppModel::IsActive());
}

}
}
