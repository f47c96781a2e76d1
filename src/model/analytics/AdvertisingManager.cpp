#include "model/analytics/AdvertisingManager.h"

#include <string>

#include "base/Dictionary.h"
#include "core/EngineConsoleLogger.h"
#include "core/Guarded.h"
#include "core/Locator.h"
#include "core/MainThread.h"
#include "core/ModelManager.h"
#include "model/player/Resources.h"
#include "platform/analytics/AdjustManager.h"
#include "platform/analytics/FirebaseManager.h"
#include "platform/analytics/GoogleAnalytics.h"
#include "platform/crashes/CrashlyticsManager.h"
#include "platform/social/FacebookTrackingManager.h"
#include "platform/support/AppTracking.h"
#include "services/accounts/CommonSocialData.h"
#include "services/accounts/UserSocialData.h"
#include "services/settings/SettingsManager.h"
#include "system/Clock.h"
#include "system/System.h"

namespace vantrel {

VANTREL_MANAGER(Advertising, AdvertisingManager, .OnInit = &AdvertisingManager::Initialize)

namespace {

constinit Logger Log("AdvertisingManager");

enum HowOften : bool { Once, EveryTime };

struct Description {
    EAdvertisingEvent Event;
    const char* Name;
    // The services that receive the event.
    bool ByAnalytics, ByAdjust, ByFirebase;
    HowOften Reported;
};

constexpr Description Descriptions[] = {
    {EAdvertisingEvent::BecomeDepositor, "become_depositor", true, true, true, Once},
    {EAdvertisingEvent::CompleteTutorial, "complete_tutorial", true, true, true, Once},
    {EAdvertisingEvent::ConversationShow, "conversationShow", true, false, false, EveryTime},
    {EAdvertisingEvent::DayOneRetention, "day_1_retention", true, true, true, EveryTime},
    {EAdvertisingEvent::DaySevenRetention, "day_7_retention", true, true, true, EveryTime},
    {EAdvertisingEvent::Deposit, "deposit", true, true, true, EveryTime},
    {EAdvertisingEvent::FacebookGroupShow, "fbGroupShow", true, false, false, EveryTime},
    {EAdvertisingEvent::FacebookLogin, "facebook_login", false, true, true, Once},
    {EAdvertisingEvent::FaqShow, "faqShow", true, false, false, EveryTime},
    {EAdvertisingEvent::FirstLoginFromDevice, "firstLoginFromDevice", false, true, false, Once},
    {EAdvertisingEvent::FiveMinutsInGame, "fiveMinutsIngame", true, true, true, Once},
    {EAdvertisingEvent::ForumShow, "forumShow", true, false, false, EveryTime},
    {EAdvertisingEvent::InstagramShow, "instagramShow", true, false, false, EveryTime},
    {EAdvertisingEvent::JoinOrCreateAlliance, "joinorcreatealliance", false, true, true, EveryTime},
    {EAdvertisingEvent::LoginScreen, "login_screen", true, false, false, EveryTime},
    {EAdvertisingEvent::ProcessPaymentsShow, "processPaymentsShow", true, false, false, EveryTime},
    {EAdvertisingEvent::ReachesFifthLevel, "reachesfifthlevel_count", true, true, true, Once},
    {EAdvertisingEvent::ReachesTenthLevel, "reaches10level_count", true, true, true, Once},
    {EAdvertisingEvent::TwitterShow, "twitterShow", true, false, false, EveryTime},
    {EAdvertisingEvent::WelcomeScreen, "welcome_screen", true, false, false, EveryTime},
    {EAdvertisingEvent::TwoSessionsOnInstallDate, "2_sessions_on_install_date", false, true, false, Once},
};

const Description* Find(EAdvertisingEvent event) {
    for (const auto& description : Descriptions)
        if (description.Event == event) return &description;
    return nullptr;
}

/// Returns the key under which the device stores that the event was reported.
String KeyOf(const Description& description) { return String("AdvertisingManager.") + description.Name; }

/// Reports an event to Adjust, a service that measures the success of advertising. Adjust has a token for each event,
/// so events without a token can't be reported.
void SendToAdjust(const Description& description) {
    const auto adjust = Service<IAdjustManager>();
    const auto name = ToString(description.Event);
    const auto token = adjust->GetToken(name);
    if (token.IsNull()) return Log.ErrorFormat("Event [Name={0}] hasn't token!", name);
    Dictionary<String, String> parameters;
    if (description.Event == EAdvertisingEvent::FirstLoginFromDevice) {
        // This event also contains the id of the player's account. Adjust gets only the digits of the id.
        const auto account = AppModel::Settings().SocialUser();
        std::string digits;
        if (account && account->Data)
            for (const char c : account->Data->SocialId.ViewOrEmpty())
                if (c >= '0' && c <= '9') digits += c;
        parameters = {{"id", digits}};
    }
    adjust->TrackEvent(token, parameters);
}

/// Reports an event to all services for which `description` enables it. Some events are reported only once, for example
/// the first login. So the function stores a key on the device for each reported event, and skips such an event if its
/// key exists.
void Track(const Description& description) {
    auto& local = AppModel::Settings().Local;
    const auto key = KeyOf(description);
    if (description.Reported == Once && local.IsExist(key)) return;
    // Store the key before the event is sent. If sending fails, the event is lost, but it is never reported twice.
    local.SetString(key, "true");
    local.Save();

    const auto sendIfWanted = [](bool isWanted, auto trackEvent) {
        if (isWanted) Guarded(Log, "Advertising manager. Cannot track event.", trackEvent);
    };
    sendIfWanted(description.ByAnalytics,
                 [&] { Service<GoogleAnalyticsWrapper>()->LogEvent("main", description.Name, "", 0); });
    sendIfWanted(description.ByAdjust, [&] { SendToAdjust(description); });
    sendIfWanted(description.ByFirebase,
                 [&] { Service<IFirebaseManager>()->LogEvent("main", description.Name, "", 0); });
    Log.InfoFormat("Event [Name={0}] was tracked", description.Name);
}

template <class Work>
void ReportToFirebase(Work work) {
    MainThread::DispatchOrEnqueue("Firebase Prediction", [=] { work(*Service<IFirebaseManager>()); });
}

}

AdvertisingManager::AdvertisingManager()
    : _appTracking(AppTrackingPlugin::Create()), _appStartTime(System::Clock().Now()) {}
AdvertisingManager::~AdvertisingManager() = default;

void AdvertisingManager::Initialize() {
    _crashReports = Service<ICrashlyticsManager>();
    _errors.Unsubscribe();
    _errors.Subscribe(EngineConsoleLogger::ErrorAdded(), {this, &AdvertisingManager::LogException});
    RequestAppTracking();
}

void AdvertisingManager::RequestAppTracking() {
    if (_appTracking->Status() != AuthorizationStatus::NotDetermined) return;
    _appTracking->FetchStatus(
        [](AuthorizationStatus status) { Log.WarnFormat("AppTracking status updated = {0}", status); });
}

void AdvertisingManager::Report(EAdvertisingEvent event) {
    const auto* description = Find(event);
    if (!description)
        return Log.ErrorFormat("Cannot track event '{0}' as there is no information about this event.", event);
    MainThread::DispatchOrEnqueue(Format("Advertising. Reporting '{0}'.", event),
                                  [description] { Track(*description); });
}

void AdvertisingManager::TryReportRetention(DateTime firstLaunchDate, int32_t days, EAdvertisingEvent event) {
    if (firstLaunchDate.Date() == System::Clock().Now().AddDays(-days).Date()) Report(event);
}
void AdvertisingManager::TryReportDayOneRetention(DateTime firstLaunchDate) {
    TryReportRetention(firstLaunchDate, 1, EAdvertisingEvent::DayOneRetention);
}
void AdvertisingManager::TryReportDaySevenRetention(DateTime firstLaunchDate) {
    TryReportRetention(firstLaunchDate, 7, EAdvertisingEvent::DaySevenRetention);
}

/// Reports each start to Facebook.
void AdvertisingManager::ReportGameSessionStart() {
    auto& settings = AppModel::Settings();
    const DateTime firstLaunch = settings.GetFirstLaunchDate();
    TryReportDayOneRetention(firstLaunch);
    TryReportDaySevenRetention(firstLaunch);
    FacebookTrackingManager::LogAppLaunch();
    FacebookTrackingManager::LogAppInstall();  // does nothing after the first start on this device
    const bool isFirstDay = firstLaunch.Date() > System::Clock().Now().AddDays(-1).Date();
    if (!isFirstDay) return;
    // The second start isn't stored, so `sessionCount` is also 2 for every later start on this day. `Report` ignores
    // these later starts, because it sends this event only once.
    const int32_t sessionCount = settings.DaySessionCount() + 1;
    if (sessionCount == 2)
        Report(EAdvertisingEvent::TwoSessionsOnInstallDate);
    else
        settings.SetDaySessionCount(sessionCount);
}

void AdvertisingManager::TryReportReachesLevel(int32_t level) {
    if (level >= 5) Report(EAdvertisingEvent::ReachesFifthLevel);
    if (level >= 10) Report(EAdvertisingEvent::ReachesTenthLevel);
}

void AdvertisingManager::TryTrackInGameTime() {
    if (!_needTrackFiveMinutes.load(std::memory_order_relaxed) ||
        System::Clock().Now() - _appStartTime <= TimeSpan::FromMinutes(5))
        return;
    if (_needTrackFiveMinutes.exchange(false)) Report(EAdvertisingEvent::FiveMinutsInGame);
}

void AdvertisingManager::ReportCampaign(const String& source, const String& campaign, const String& medium,
                                        const String& term, const String& content) {
    if (!String::IsNullOrEmpty(source))
        Service<GoogleAnalyticsWrapper>()->ReportCampaign(source, campaign, medium, term, content);
}

void AdvertisingManager::SetUserId(const String& userId) {
    Service<ICrashlyticsManager>()->SetUserId(userId);
    Service<IFirebaseManager>()->SetUserId(userId);
}

void AdvertisingManager::ReportNextLoginAsFirst() {
    auto& local = AppModel::Settings().Local;
    const auto key = KeyOf(*Find(EAdvertisingEvent::FirstLoginFromDevice));
    if (local.IsExist(key)) local.DeleteKey(key);
    local.Save();
}

template <class Work>
void AdvertisingManager::WithCrashReports(const char* tag, Work work) {
    // Without a crash reporter, there is nothing to do. So don't give the main thread any work then.
    if (_crashReports && _crashReports->IsReady())
        MainThread::DispatchOrEnqueue(tag, [work, reports = _crashReports] { work(*reports); });
}

void AdvertisingManager::SetBreadcrumbEnabled(bool isEnabled) {
    // Breadcrumbs are the log messages before an error, which help to explain a crash report. The log only creates
    // their texts if somebody subscribes to `LogAdded`. So unsubscribe if they aren't needed.
    _breadcrumbs.Unsubscribe();
    if (isEnabled)
        _breadcrumbs.Subscribe(EngineConsoleLogger::LogAdded(), {this, &AdvertisingManager::LeaveBreadcrumb});
}

void AdvertisingManager::LeaveBreadcrumb(const String& text) {
    WithCrashReports("Crashlytics breadcrumb", [text](ICrashlyticsManager& reports) { reports.Log(text); });
}

void AdvertisingManager::LogException(const String&, const ExceptionRef& exception) {
    WithCrashReports("Crashlytics", [exception](ICrashlyticsManager& reports) { reports.LogException(exception); });
}

void AdvertisingManager::FirebaseVirtualCurrency(FirebaseItemCategory itemCategory,
                                                 const Ref<const Resources>& resources, int64_t itemId) {
    if (resources && resources->GoldMoney > 0)
        ReportToFirebase([=, gems = resources->GoldMoney](IFirebaseManager& firebase) {
            firebase.TrackVirtualCurrency(vantrel::ToString(itemCategory), gems, itemId);
        });
}
void AdvertisingManager::FirebaseLevelUp(int32_t level) {
    ReportToFirebase([=](IFirebaseManager& firebase) { firebase.LevelUp(level); });
}
void AdvertisingManager::FirebaseJoinGroup(int64_t allianceId) {
    ReportToFirebase([=](IFirebaseManager& firebase) { firebase.TrackJoinGroup(allianceId); });
}
void AdvertisingManager::FirebaseTutorialComplete() {
    ReportToFirebase([](IFirebaseManager& firebase) { firebase.TrackTutorialComplete(); });
}
void AdvertisingManager::TryReportQuestData(int32_t prototypeId) {
    ReportToFirebase([=](IFirebaseManager& firebase) { firebase.LogQuestState(prototypeId); });
}

}
