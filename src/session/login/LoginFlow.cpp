#include "session/login/LoginFlow.h"

#include "core/AppModel.h"
#include "core/GlobalEvents.h"
#include "core/Guarded.h"
#include "core/Locator.h"
#include "core/StaticEvent.h"
#include "json/JsonMain.h"
#include "model/alliance/AllianceCityTechnologyWrapper.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceTacticsWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/analytics/AdvertisingManager.h"
#include "model/analytics/AnalyticsManager.h"
#include "model/commands/RequestResponseManager.h"
#include "model/config/StaticData.h"
#include "model/config/caches/ManifestCache.h"
#include "model/config/caches/StaticDataCache.h"
#include "model/config/manifest/VersionedManifest.h"
#include "model/economy/ShopWrapper.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/map/GetNotesCmd.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/OccupationWrapper.h"
#include "model/map/UserNoteManager.h"
#include "model/market/DailyRewardWrapper.h"
#include "model/market/LoyaltyProgramWrapper.h"
#include "model/market/LoyaltyCommands.h"
#include "model/market/SubscriptionWrapper.h"
#include "model/market/UserPromotionWrapper.h"
#include "model/market/VipWrapper.h"
#include "model/messages/ChatManager.h"
#include "model/messages/JournalManager.h"
#include "model/messages/MessageWrapper.h"
#include "model/messages/NotificationWrapper.h"
#include "model/notifications/LocalNotificationManager.h"
#include "model/payments/CrossPromotionManager.h"
#include "model/payments/PaymentsManager.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/GameSettingsWrapper.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/quests/QuestWrapper.h"
#include "model/quests/RatingManager.h"
#include "model/quests/RatingOutput.h"
#include "model/settings/AbTestManager.h"
#include "model/settings/FeatureSettings.h"
#include "net/FaultDto.h"
#include "net/ServerTimeManager.h"
#include "platform/achievements/IAchievementsPlugin.h"
#include "platform/notifications/PushNotifications.h"
#include "services/accounts/AuthManager.h"
#include "services/accounts/CommonSocialData.h"
#include "services/accounts/UserSocialData.h"
#include "services/device/DeviceInfoProvider.h"
#include "services/log/LogServiceManager.h"
#include "services/settings/BundleSettings.h"
#include "services/settings/GameServerSettings.h"
#include "services/settings/LoginSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/text/LocalizerWrapper.h"
#include "session/launch/LaunchManager.h"
#include "session/login/AuthCommands.h"
#include "session/login/LoginConnectionStatus.h"
#include "session/login/SignInCommands.h"
#include "session/messenger/ViberCommands.h"
#include "session/messenger/ViberManager.h"
#include "session/social/FacebookCommands.h"
#include "session/social/SocialManager.h"

namespace vantrel {

namespace {

constinit Logger Log("LoginManager");

constexpr int32_t MostRedirections = 5;
constexpr int32_t MostDamages = 5;

/// Ends a step of the login with an error. `fault` is the reason, and `source` is the part of the login that has
/// failed.
void Fail(const LoginFlow::Callback& done, const Ref<FaultDto>& fault, ErrorSource source) {
    done(ExceptionRef::Of(LoginException(fault, source)));
}

/// Does the last work of a login step by calling `handle`, which usually processes a response. Then calls `done`, which
/// ends the step. If `handle` throws, `done` receives the error.
template <class Handle>
void Finish(const char* step, const LoginFlow::Callback& done, ErrorSource source, Handle handle) {
    try {
        handle();
    } catch (const std::exception&) {
        const auto failure = ExceptionRef::Current();
        // An exception that needn't be logged isn't an error: the player must enter something first, such as a
        // password. Then the login starts again.
        const auto* earlyEnd = failure.As<CreatedWithStacktraceException>();
        if (earlyEnd && !earlyEnd->MustBeLogged) return done(failure);
        Log.ErrorFormat(failure, "Error on {0} result processing: ", step);
        return Fail(done, New<FaultDto>(failure), source);
    }
    done(nullptr);
}

/// Calls `act` and returns its exception, or null if there was none.
template <class Act>
ExceptionRef FailureOf(Act act) {
    try {
        act();
        return nullptr;
    } catch (const std::exception&) {
        return ExceptionRef::Current();
    }
}

/// Reports the player's ratings and experience to the device's games service, which shows them in its leaderboards.
void ReportRatings() {
    const auto ratings = AppModel::Ratings().GetUserRating(AppModel::UserId(), RatingPeriod::AllTime);
    if (!ratings) return;
    auto scores = Dictionary<int32_t, int64_t>::New();
    const auto add = [&](Boards board, int64_t score) { scores.Add(static_cast<int32_t>(board), score); };
    add(Boards::Attack, ratings->AttackerRating.Points);
    add(Boards::Defence, ratings->DefenderRating.Points);
    add(Boards::Robbery, ratings->RobberRating.Points);
    add(Boards::RaidLocation, ratings->RaidsRating.Points);
    add(Boards::Experience, AppModel::ReadUser().Experience().Experience());
    ReportScores(scores);
}

}

LoginException::LoginException(const Ref<FaultDto>& fault, ErrorSource source)
    : Exception(fault ? fault->Message : String(), fault ? fault->Exception : nullptr), Fault(fault), Source(source) {}

LoginFlow::LoginFlow(Ref<LoginParams> params)
    : _params(std::move(params)),
      _manifestCache(std::make_unique<ManifestCache>(AppModel::Settings().Login()->Name)),
      _staticDataCache(std::make_unique<StaticDataCache>(AppModel::Settings().Login()->Name)) {}

LoginFlow::~LoginFlow() = default;

Ref<ComplexCmd> LoginFlow::MakeCmd(const Ref<LoginParams>& params) {
    auto steps = New<LoginFlow>(params)->Steps(/*screens=*/{}, /*isAfterIntro=*/false);
    steps.Insert(0, [](const Callback& done) { Finish("Start", done, ErrorSource::Auth, &LoginFlow::Start); });
    return New<ComplexCmd>(steps);
}

/// The manifest (the list of the game's files) and the required content were already loaded before the intro.
List<LoginFlow::Step> LoginFlow::Steps(const ScreenSteps& screens, bool isAfterIntro) {
    auto steps = List<Step>::New();
    const auto add = [&](void (LoginFlow::*run)(const Callback&)) {
        const Step step = [flow = Ref(this), run](const Callback& done) { (flow.Get()->*run)(done); };
        steps.Add(screens.WithErrorPopup ? screens.WithErrorPopup(step) : step);
    };
    const auto addOfScreens = [&](const Step& step) {
        if (step) steps.Add(step);
    };
    if (!isAfterIntro) add(&LoginFlow::LoadManifest);
    add(&LoginFlow::Authenticate);
    addOfScreens(screens.ChooseServer);
    add(&LoginFlow::FollowLinkToCurrentWorld);
    if (!isAfterIntro) addOfScreens(screens.LoadRequiredBundles);
    add(&LoginFlow::SignIn);
    addOfScreens(screens.LoadAllBundles);
    add(&LoginFlow::PrepareToFinishLogin);
    addOfScreens(screens.OpenMainScene);
    return steps;
}

void LoginFlow::Start() {
    auto& advertising = AppModel::Advertising();
    Guarded(Log, "Failed to report the start", [&] { advertising.ReportGameSessionStart(); });
    Guarded(Log, "Failed to begin the trail of log lines", [&] { advertising.SetBreadcrumbEnabled(true); });
    AppModel::Auth().Load();
}

/// If Viber is installed, asks the publisher's tracking service whether the owner of the device uses it, and stores the
/// answer.
void LoginFlow::CheckViber(const Callback& done) {
    if (!AppModel::Social().Viber->IsInstalled()) return done(nullptr);
    New<CheckViberCmd>()
        ->IfOk([](const Ref<CheckViberCmd>& cmd) {
            if (const auto output = cmd->Response()->Output())
                AppModel::Social().Viber->SetConfig(output->IsViberUser, output->State);
        })
        ->IfError([](const Ref<CheckViberCmd>& cmd) {
            Log.ErrorFormat("CheckViber failed. {0}", cmd->Response()->FaultDto);
        })
        ->IfFinished([done] { done(nullptr); })
        ->Execute();
}

bool LoginFlow::MayAskAgain(const ExceptionRef& damage) { return damage && _damages++ < MostDamages; }

/// Loads the manifest, which lists the game's files. If it hasn't changed since the last login, the server sends
/// nothing and the client uses the stored manifest.
void LoginFlow::LoadManifest(const Callback& done) {
    New<GetManifestCmd>(_manifestCache->GetHash())
        ->DisableErrorPopup()
        ->IfOk([self = Ref(this), done](const Ref<GetManifestCmd>& cmd) {
            self->OnManifest(cmd->Response()->Output(), done);
        })
        ->IfError([done](const Ref<GetManifestCmd>& cmd) {
            Fail(done, cmd->Response()->FaultDto, ErrorSource::Bundles);
        })
        ->Execute();
}

/// Applies the manifest, which lists the game's files, and ends this step of the login. `answer` is null if the
/// response was empty.
void LoginFlow::OnManifest(const Ref<ManifestDto>& answer, const Callback& done) {
    const auto failure = FailureOf([&] {
        if (!answer) throw CreatedWithStacktraceException("Manifest nof found", /*mustBeLogged=*/true);
        Apply(*answer);
    });
    // If Apply() has failed with the stored manifest, this manifest is damaged. Delete it and request a new one.
    // MayAskAgain() limits the number of attempts.
    const bool usesStoredManifest = answer && answer->ManifestSerialized.IsNull();
    if (usesStoredManifest && MayAskAgain(failure)) {
        _manifestCache->Forget(_manifestCache->GetHash());
        return LoadManifest(done);
    }
    Finish("LoadManifest", done, ErrorSource::Bundles, [&] {
        if (failure) failure.Rethrow();  // Finish() catches and reports it
    });
}

/// Stores which files (bundles) this version of the game needs. Throws if the manifest doesn't contain this version, or
/// if the files would be downloaded from an unsafe URL.
void LoginFlow::Apply(const ManifestDto& answer) {
    const bool isNew = !answer.ManifestSerialized.IsNull();
    const auto all =
        isNew ? JsonMain::FromJsonStr<VersionedManifest>(answer.ManifestSerialized) : _manifestCache->Load();
    const auto device = AppModel::Settings().Device();
    const auto manifest = all ? all->GetVersion(device->AppClientVersion) : nullptr;
    if (!manifest) throw CreatedWithStacktraceException("Manifest nof found", /*mustBeLogged=*/true);
    // The bundles contain code of the game. If the manifest was loaded with HTTPS, require HTTPS for the bundles too.
    if (AppModel::Settings().Login()->BundleServiceUrl.StartsWith("https://") &&
        !String::IsNullOrEmpty(manifest->BundlesUrl) && !manifest->BundlesUrl.StartsWith("https://"))
        throw CreatedWithStacktraceException("The content isn't at a safe address", /*mustBeLogged=*/true);
    if (isNew) _manifestCache->Save(answer.ManifestHash, all);
    // Different devices need different files. The suffix is a part of their names.
    if (answer.DeviceSpecificInfo) manifest->UrlSuffix = answer.DeviceSpecificInfo->Suffix;
    // Usually, the player must wait until the required files are loaded. If the manifest switches this off, load them
    // in the background, before the optional files.
    if (!manifest->UseRequiredOnFirstLogin) {
        auto optional = manifest->RequiredBundles.Clone();
        optional.AddRange(manifest->OptionalBundles);
        manifest->OptionalBundles = optional;
        manifest->RequiredBundles = List<String>::New();
    }
    auto bundles = New<BundleSettings>();
    bundles->Manifest = manifest;
    AppModel::Settings().SetBundles(bundles);
}

/// Authenticates the account that the player has selected. If none was selected, uses the account that is stored on the
/// device.
void LoginFlow::Authenticate(const Callback& done) {
    StaticEvent::DispatchEnqueue(GlobalEventGameLoadingProgress::Authenticating);
    New<AuthenticateCmd>(_params->ExplicitLogin)
        ->IfOk([self = Ref(this), done](const Ref<AuthenticateCmd>& cmd) {
            Finish("Authenticate", done, ErrorSource::Auth, [&] { self->OnAuthenticated(*cmd); });
        })
        ->IfError([done](const Ref<AuthenticateCmd>& cmd) { Fail(done, cmd->FaultDto, ErrorSource::Auth); })
        ->Execute();
}

/// Stores the data that the authentication service has returned: the keys for the game server, the player's social
/// data, and who has invited the player to the game. If the player must first choose an account or enter a password,
/// throws an exception to end this login. `Interaction` then contains the parameters for the next one.
void LoginFlow::OnAuthenticated(const AuthenticateCmd& cmd) {
    const auto& answer = cmd.ResultDto;
    if (!answer || answer->Hint || !answer->Success) {
        // The player must first choose an account or enter a password. If the service knows the account, `Hint`
        // contains its e-mail address, so the player needn't type it.
        constexpr auto Option = AuthOption::InteractionRequired;
        Interaction = answer && answer->Hint
                          ? LoginParams::Global(Option, answer->Hint->Email, /*password=*/nullptr)
                          : LoginParams::With(Option);
        throw CreatedWithStacktraceException("Interaction required", /*mustBeLogged=*/false);
    }
    const auto& success = *answer->Success;
    auto& settings = AppModel::Settings();
    settings.GameServer()->Update(success.GameAuthKey, success.GameAuthSeed, success.UseSecureConnection);
    settings.DivisionByPlatformEnabled = success.DivisionByPlatformEnabled;
    const auto credentials = settings.GameServer()->Credentials();
    Log.InfoFormat("Authenticate ok: {0}, cluster {1}", credentials->UserSocialId,
                   AppModel::Auth().GetCurrentClusterId());
    auto user = New<CommonSocialData>();
    user->Data = success.SocialData ? success.SocialData : New<UserSocialData>();
    user->Data->SocialId = credentials->UserSocialId;
    user->Data->Locale = credentials->Locale;
    user->NetworkConnectionDto = success.NetworkConnectionDto;
    settings.SetSocialUser(user);
    if (const auto& inviter = success.Inviter) {
        _socialInviterId = AuthManager::CreateSocialId(inviter->InviterSocialId);
        _socialInvitationNetworkId = inviter->SocialInvitationNetworkId;
    }
    if (success.Details) AppModel::Social().Viber->InvitationsData = success.Details->SentViberInvitations;
    Guarded(Log, "Failed to tell who plays",
            [&] { AppModel::Advertising().SetUserId(credentials->UserSocialId); });
    // If the request didn't contain the device's token for push notifications, send it now.
    const auto device = settings.Device();
    if (!cmd.IsTokenSet() && device && !String::IsNullOrEmpty(device->PushNotificationsToken))
        New<SetDeviceTokenAuthCmd>(device->PushNotificationsToken)->Execute();
    StaticEvent::DispatchEnqueue(GlobalEventGameLoadingProgress::Authenticated);
    LoginConnectionStatus::OnOk();
}

/// This step ignores links into other worlds, because the player must be asked first. `LoginManager` does that.
void LoginFlow::FollowLinkToCurrentWorld(const Callback& done) {
    auto& launch = AppModel::Launch();
    const auto preferred = launch.PreferredServerId();
    if (preferred && preferred == AppModel::Auth().GetCurrentClusterId()) {
        launch.ClearServerId();  // otherwise the next login would follow the link again
        if (!launch.RawData().IsNull())
            Guarded(Log, "Failed to go on with the link", [&] { launch.ContinueDeeplink(); });
    }
    done(nullptr);
}

void LoginFlow::SignIn(const Callback& done) {
    _redirections = 0;
    SignInWithCmd(New<SignInCmd>(_socialInviterId, _socialInvitationNetworkId, _staticDataCache->GetKnownHashes()),
                  done);
}

/// Signs in to the game server and starts the game with the player's data.
void LoginFlow::SignInWithCmd(const Ref<SignInCmd>& cmd, const Callback& done) {
    cmd->DisableErrorPopup()
        ->IfStarting([] { StaticEvent::DispatchEnqueue(GlobalEventGameLoadingProgress::SignIn); })
        ->IfOk([self = Ref(this), done](const Ref<SignInCmd>& cmd) { self->OnSignedIn(cmd, done); })
        ->IfError([done](const Ref<SignInCmd>& cmd) { Fail(done, cmd->Response()->FaultDto, ErrorSource::SignIn); })
        ->Execute();
}

/// Processes the response of the sign-in. If another server manages the player, the response contains the URL of that
/// server, and the client signs in there. The number of such redirections is limited. Otherwise starts the game with
/// the player's data and ends the step.
void LoginFlow::OnSignedIn(const Ref<SignInCmd>& cmd, const Callback& done) {
    const auto answer = cmd->Response()->Output();
    const auto result = answer ? answer->SignInResult : nullptr;
    const bool isRedirected = result && !result->RedirectionSegmentAddress.IsNull();
    if (isRedirected && _redirections++ < MostRedirections)
        return SignInWithCmd(New<SignInCmd>(*cmd, result->RedirectionSegmentAddress), done);
    // Start the game. If this fails, decide below whether another attempt makes sense.
    const auto failure = FailureOf([&] {
        if (!result) throw CreatedWithStacktraceException("The answer has no result", /*mustBeLogged=*/true);
        if (isRedirected)
            throw CreatedWithStacktraceException("The servers send the player round", /*mustBeLogged=*/true);
        Apply(*answer);
    });
    // The server sends the game's configuration only if the device doesn't have it. If the stored configuration
    // is damaged, delete it and sign in again, so that the server sends a new one.
    const bool usesStoredConfiguration = result && !isRedirected && !answer->StaticData;
    if (usesStoredConfiguration && MayAskAgain(failure)) {
        _staticDataCache->Forget(result->StaticDataHash);
        if (AppModel::IsActive()) AppModel::Stop();  // Apply() may have started the game before it failed
        return SignIn(done);
    }
    Finish("SignIn", done, ErrorSource::SignIn, [&] {
        if (failure) failure.Rethrow();
        // `UrlParams` contains the advertising id. If the device hadn't provided this id before the request,
        // report the id as soon as it is known.
        if (cmd->Request()->Dto->UrlParams.IsNull())
            Guarded(Log, "Failed to report the advertising id",
                    [] { DeviceManager::DataProvider()->TrackUserSignIn(); });
    });
}

/// The last step of the login. Starts services that depend on the player's data, such as reminders, reports and
/// unfinished purchases. If one of them fails, the game still starts.
void LoginFlow::PrepareToFinishLogin(const Callback& done) {
    Log.Info("Login OK");
    auto& advertising = AppModel::Advertising();
    Guarded(Log, "Failed to schedule the reminders",
            [] { Service<ILocalNotificationManager>()->PlanAgain(AppModel::ReadUser()); });
    Guarded(Log, "Failed to report the player's level", [&] {
        const int32_t level = AppModel::ReadUser().Experience().Level();
        advertising.TryReportReachesLevel(level);
    });
    Guarded(Log, "Failed to log in to the games service", [] {
        const auto games = Service<IAchievementsWrapper>()->Plugin();
        // When the player reaches `AppearanceLevel`, the game asks whether to use the device's games service. Above
        // this level, the player has already answered, so the game logs in without another question.
        const bool wasAsked = AppModel::ReadUser().Experience().Level() > SocialManager::AppearanceLevel;
        if (wasAsked && games->IsAvailable() && !games->IsAuthenticated()) games->Login(/*forced=*/false);
    });
    // Only the first login on this device is reported. So Report() ignores the event later, until the player logs out.
    Guarded(Log, "Failed to report the login", [&] { advertising.Report(EAdvertisingEvent::FirstLoginFromDevice); });
    Guarded(Log, "Failed to go on with purchases", [] {
        AppModel::Payments().ProcessLost();
        AppModel::Payments().UpdateSubscriptionStatus();
    });
    Guarded(Log, "Failed to track the notification", [] { AppModel::Analytics().TrackNotificationAtLaunch(); });
    Guarded(Log, "Failed to set up rich notifications", [] {
        Service<IPushNotificationManager>()->SetRichNotificationCacheParams(Features()->RichNotificationCacheEnabled);
    });
    done(nullptr);
}

void LoginFlow::Apply(const SignInResultDto2& answer) {
    const auto& result = *answer.SignInResult;
    auto& settings = AppModel::Settings();
    result.UpdateSettings();
    AppModel::ServerTime().SetUtcNow(result.ServerTime);
    AppModel::ServerRequestResponse().SetSessionStartTime(result.ServerTime);
    AppModel::AbTest().Update(result);
    StaticEvent::DispatchEnqueue(GlobalEventGameLoadingProgress::ModelStarting);

    StaticData::SetCurrent(answer.StaticData ? answer.StaticData : _staticDataCache->Load(result.StaticDataHash),
                           settings.Features()->ForStaticData());
    AppModel::InitUser(result.User, result.UserFriendIds);
    {
        const auto user = AppModel::EditUser();
        user.Messages().SetGlobalMessages(result.LastGlobalMessages);
        user.Messages().UpdateServiceMessages(result.ServiceGlobalMessages);
        user.Shop().SetResurrectionPrices(result.ResurrectionPrices);
        Guarded(Log, "Failed to take the quests", [&] { user.Quests().Update(result.Quests); });
        Guarded(Log, "Failed to take the discounts", [&] {
            user.GlobalEvents().StaticDiscounts->Set(result.ActiveStaticDiscounts, result.UpcomingStaticDiscounts);
        });
        if (!result.UpcomingGlobalEventQuests.IsNullOrEmpty())
            user.GlobalEvents().Update(result.UpcomingGlobalEventQuests);
        user.GlobalEvents().UpdateGeneralsEvents(result.UpcomingGeneralsEvents, result.ActiveGeneralsEvents);
        Guarded(Log, "Failed to store the options on the device", [&] { user.GameSettings().SaveOptionToLocal(); });
        user.Alliance().City().Technology().UpdateEffectiveTechnologies(
            result.AllianceCityEffectiveTechnologyLevelHistory);
        user.Vip().LevelUpOnSignIn = result.VipLevelUp == true;
        user.Subscriptions().ExposureEnabled = result.SubscriptionExposureEnabled;
        Guarded(Log, "Failed to ask for what the offers show", [&] { user.Promotions().RefreshContent(false); });
        Guarded(Log, "Failed to tell of a new daily prize", [&] {
            if (user.LoyaltyProgram().NewPrizeReceivedOnSignIn() ||
                user.DailyReward().ShowNotificationForReceivedPrize())
                user.Notifications().Enqueue(New<LoyaltyPrizeObtainedNotification>());
        });
        Guarded(Log, "Failed to ask for the generals of others", [&] { user.Generals().TryUpdateGenerals(); });
        Guarded(Log, "Failed to ask for the occupied players", [&] { user.Occupation().LoadNotes(); });
        if (const auto& tactics = result.AllianceNormalizableData)
            Guarded(Log, "Failed to take the alliance's tactics",
                    [&] { user.Alliance().Tactics().Update(*tactics); });
    }
    AppModel::Chat().Init(result.ChatUsersPerRadioRoom, result.ChatUsersPerRegionalRoom, result.ChatMaxMessagesPerRoom);
    AppModel::UserNotes().Update(result.UserNotes);
    AppModel::UserNotes().Update(New<UserNote>(*result.User, result.SegmentId));
    AppModel::LocationNotes().Update(result.LocationNotes);
    AppModel::AllianceNotes().Update(result.AllianceNotes);
    AppModel::Journal().SetLastJournalId(result.JournalLastClientRecordId);
    Guarded(Log, "Failed to initialize the reminders", [] { Service<ILocalNotificationManager>()->Initialize(); });
    Guarded(Log, "Failed to load the store", [&] {
        AppModel::Payments().ResetLoadStoreAttemptsCount();
        AppModel::Payments().LoadStore(result.EngineProducts, result.ActiveSubscriptions);
    });
    AppModel::Start(result.AutoRefreshEnabled);
    Guarded(Log, "Failed to ask for whom the player's mail and contacts name", [] {
        if (const auto notes = GetNotesCmd::ForUnknown(AppModel::ReadUser())) notes->Execute();
    });
    // Store the configuration only now, after it was used successfully.
    if (answer.StaticData) _staticDataCache->Save(result.StaticDataHash, answer.StaticData);
    Guarded(Log, "Failed to speak the player's language",
            [] { LocalizerWrapper::Install(StaticData::Current()->ClientLocalization); });
    StaticEvent::DispatchEnqueue(GlobalEventGameLoadingProgress::ModelStarted);
    AppModel::LogService().FlushLogs();
    LoginConnectionStatus::OnOk();
    Guarded(Log, "Failed to ask the social networks", [] {
        New<UpdateFacebookAccountCmd>()->Execute();
        AppModel::Social().Viber->SetConfig();
        AppModel::Social().Viber->LoadFriends();
    });
    Guarded(Log, "Failed to ask for the rest",
            [] { New<PostSignInCmd>()->DisableErrorPopup()->IfOk(ReportRatings)->Execute(); });
    if (!String::IsNullOrEmpty(settings.Features()->CrossPromoUrl))
        Guarded(Log, "Failed to ask for the promotion", [] { New<GetCrossPromoInfoCmd>()->Execute(); });
}

}
