/*
 * Connects the game to Google Play Games through static methods of a Java class, and gets the
 * answers back through a receiver object that is registered by name. Init() registers this
 * receiver, so it has to run before a login whose result matters. Login results go from the
 * receiver to ApplyLogin(), which updates the login status and then answers the caller. Scores and
 * achievements are sent only while the player is logged in, and sent progress is remembered until
 * a logout or Clear(). The implementation is chosen when it is first requested, and then kept.
 */
#include "platform/achievements/AchievementsPlugin.h"

#include <atomic>
#include <mutex>

#include "base/Exception.h"
#include "base/Register.h"
#include "core/Locator.h"
#include "core/LogManager.h"
#include "core/MainThread.h"
#include "core/device/AndroidCallsHelper.h"
#include "core/device/DeviceReceivers.h"
#include "json/JsonMain.h"
#include "system/Device.h"
#include "system/System.h"

namespace vantrel {

VANTREL_TYPE(AchievmentsPluginConfig, Object,
    FIELD(LeaderboardsAndroid),
    FIELD(LeaderboardsIos),
    FIELD(AndroidPlayGamesAppId))

namespace {

constinit Logger Log("GoogleGamesPlugin");

// The spelling is part of the Java class name, so it must not be corrected on this side alone. The
// same name serves for the check in Plugin() and for the calls.
constexpr char TargetClassName[] = "com.orvandi.achievments.GooglePlayGamesService";
// Init() registers the receiver under this name and passes the same name to the Java plugin. Both
// uses must stay equal.
constexpr char ReceiverName[] = "GooglePlayGamesServicePluginReceiver";

// The answer to the permission request, parsed from JSON. The key there is "granted" in lower
// case, so the registration below names it explicitly.
class GamesPermissionsData : public Object {
    VANTREL_OBJECT(GamesPermissionsData)
    bool Granted = false;
};
VANTREL_TYPE(GamesPermissionsData, Object,
    FIELD(Granted, "granted"))

class GoogleGamesAndroidReceiver : public Object {
    VANTREL_OBJECT(GoogleGamesAndroidReceiver)
    Action<bool> LoginComplete;
    // Has no argument, unlike the other two, because a logout has no result that could differ.
    Action<> InternalLogout;
    Action<bool> ConfirmComplete;

    void OnLoginSuccess() {
        Log.Info("OnLoginSuccess received");
        LoginComplete.SafeInvoke(true);
    }
    void OnLoginFailed() {
        Log.Info("OnLoginFailed received");
        LoginComplete.SafeInvoke(false);
    }
    void OnLogout() {
        Log.Info("OnLogout received");
        InternalLogout.SafeInvoke();
    }
    void OnConfirmPermissions(const String& json) {
        Log.InfoFormat("OnConfirmPermissions received[data={0}]", json.IsNull() ? "<NULL>" : json);
        // Null or empty text is rejected before parsing, so it never counts as an answer of the
        // player.
        if (String::IsNullOrEmpty(json)) return Log.Error("OnConfirmPermissions error. Json data is null");
        if (const auto data = JsonMain::FromJsonStr<GamesPermissionsData>(json))
            ConfirmComplete.SafeInvoke(data->Granted);
    }
};
// Handlers must be listed here to be registered as methods of the type. A new or renamed handler
// needs a change here too.
VANTREL_TYPE(GoogleGamesAndroidReceiver, Object,
    METHOD(OnLoginSuccess),
    METHOD(OnLoginFailed),
    METHOD(OnLogout),
    METHOD(OnConfirmPermissions))

class AchievementsPluginAndroid : public Implements<Object, IAchievementsPlugin> {
public:
    void SubscribeLoginStatusChanged(const Action<>& handler) override { _loginStatusChanged += handler; }
    void UnsubscribeLoginStatusChanged(const Action<>& handler) override { _loginStatusChanged -= handler; }
    bool IsAuthenticated() const override { return _isAuthenticated; }
    bool IsAvailable() const override { return _plugin.CallStaticMethod("isAvailable").To<bool>(); }

    // Does its work once; later calls return at once, so the receiver isn't registered twice.
    void Init() override {
        if (_isInitialized) return;
        auto receiver = New<GoogleGamesAndroidReceiver>();
        receiver->LoginComplete = {this, &AchievementsPluginAndroid::OnLoginComplete};
        receiver->InternalLogout = {this, &AchievementsPluginAndroid::OnInternalLogout};
        receiver->ConfirmComplete = {this, &AchievementsPluginAndroid::OnConfirmed};
        // The receiver is registered before "init" is called, so that it already exists if the
        // plugin sends a message during that call.
        DeviceReceivers::Add(ReceiverName, receiver);
        _plugin.CallStaticMethod("init", {Value::Of(ReceiverName)});
        _isInitialized = true;
    }

    // Uses each key as an index into the configured leaderboard ids. With three ids, key 2 selects
    // the last one, while key 3 is skipped with a warning and the other scores are still sent.
    void ReportScore(const Dictionary<int32_t, int64_t>& scores) override {
        if (!_isAuthenticated) return;
        const auto& boards = AchievmentsPluginConfig::Instance()->LeaderboardsAndroid;
        for (const auto& [number, score] : scores) {
            if (number < 0 || number >= boards.Count()) {
                Log.WarnFormat("This build has no leaderboard {0}", number);
                continue;
            }
            _plugin.CallStaticMethod("reportRaiting", {Value::Of(boards[number]), Value::Of(score)});
        }
    }

    void ReportAchievement(const List<Ref<AchievementEventData>>& achievementsProgress) override {
        // Without a login, nothing is recorded in `_sent` either, so the same progress can still
        // be reported after the player has logged in.
        if (!achievementsProgress || !_isAuthenticated) return;
        auto newProgress = achievementsProgress;
        {
            const std::lock_guard lock(_mutex);
            // Removes only equal progress. If `_sent` holds 40 for an achievement, another 40 is
            // removed, but 60 is sent, and so is 30. An id that isn't in `_sent` is always kept.
            newProgress.RemoveAll([this](const Ref<AchievementEventData>& event) {
                const auto* sent = _sent.Find(event->EventId);
                return sent && *sent == event->Progress;
            });
            // This happens under the same lock as the comparison. Otherwise, two reports at the
            // same time could both find the old value and send the same progress.
            for (const auto& event : newProgress) _sent.Set(event->EventId, event->Progress);
        }
        // The lock is released before the calls to Java, so a slow call doesn't block Clear() on
        // another thread.
        for (const auto& event : newProgress) {
            Log.InfoFormat("Report GooglePlay achievement: [AchievementKey={0}] [Progress={1}]", event->EventId,
                           event->Progress);
            _plugin.CallStaticMethod("reportAchievements", {Value::Of(event->EventId), Value::Of(event->Progress)});
        }
    }

    void ShowAchievements() override {
        if (_isAuthenticated) _plugin.CallStaticMethod("showAchievements");
    }
    // Stores the callback and `forced` before calling the plugin, because OnConfirmed() and
    // ApplyLogin() need them when the answer arrives.
    void Login(bool forced, LoginCallback callback) override {
        _loginCallback = std::move(callback);
        _force = forced;
        _plugin.CallStaticMethod("login", {Value::Of(forced)});
    }
    // Forgets the sent progress as well, so that after the next login, perhaps with another
    // account, everything is reported again.
    void Logout() override {
        _plugin.CallStaticMethod("logout");
        Clear();
        SetAuthenticated(false);
    }
    // Locks `_mutex`, which isn't recursive. Don't call this while holding it.
    void Clear() override {
        const std::lock_guard lock(_mutex);
        _sent.Clear();
    }

private:
    // A failure that arrives here wasn't caused by refused permissions, so `granted` is true even
    // if `success` is false.
    void OnLoginComplete(bool success) { ApplyLogin(success, /*granted=*/true); }
    // If the player grants the permissions, the login is started again with the same `forced`
    // value, and the stored callback keeps waiting for that result. A refusal ends the login.
    void OnConfirmed(bool granted) {
        if (granted)
            _plugin.CallStaticMethod("login", {Value::Of(_force)});
        else
            ApplyLogin(/*success=*/false, /*granted=*/false);
    }
    // Handles a logout that the plugin reports. It does the same as Logout(), but doesn't call
    // "logout" again.
    void OnInternalLogout() {
        Log.Info("GooglePlayGames logount via native UI");
        Clear();
        SetAuthenticated(false);
    }
    void ApplyLogin(bool success, bool granted) {
        if (success)
            Log.Info("GooglePlayGames auth success.");
        else
            Log.Warn(granted ? "GooglePlayGames auth failed!" : "GooglePlayGames auth failed! Not granted!");
        SetAuthenticated(success);
        // Takes the callback out before calling it. The callback can therefore start a new login
        // without its new callback being overwritten, and a further result doesn't call the old
        // one again.
        const auto callback = std::exchange(_loginCallback, nullptr);
        callback.SafeInvoke(success, granted);
    }
    // Calls the handlers only if the status really changes: a failed login of a player who wasn't
    // logged in calls none. The new status is already set at that point, so handlers can read it
    // with IsAuthenticated().
    void SetAuthenticated(bool is) {
        if (_isAuthenticated.exchange(is) != is) _loginStatusChanged.SafeInvoke();
    }

    const AndroidCallsHelper _plugin{TargetClassName};
    Action<> _loginStatusChanged;
    std::atomic<bool> _isAuthenticated = false;
    bool _isInitialized = false;
    bool _force = false;
    LoginCallback _loginCallback;
    std::mutex _mutex;  // protects the sent progress
    // The last progress in percent that was reported for each achievement id.
    Dictionary<String, int32_t> _sent = Dictionary<String, int32_t>::New();
};

// Reports that it is neither available nor authenticated, so callers can use the interface without
// a null check.
class AchievementsPluginStub : public Implements<Object, IAchievementsPlugin> {
public:
    void SubscribeLoginStatusChanged(const Action<>&) override {}
    void UnsubscribeLoginStatusChanged(const Action<>&) override {}
    bool IsAuthenticated() const override { return false; }
    bool IsAvailable() const override { return false; }
    void Init() override {}
    void ReportScore(const Dictionary<int32_t, int64_t>&) override {}
    void ReportAchievement(const List<Ref<AchievementEventData>>&) override {}
    void ShowAchievements() override {}
    void Login(bool, LoginCallback) override {}
    void Logout() override {}
    void Clear() override {}
};

}

/// Returns the games service of an Android device (Google Play Games). On other devices, returns an implementation that
/// does nothing.
Ref<IAchievementsPlugin> AchievementPluginWrapper::Plugin() {
    // Keeping one object matters because it holds the login status, the subscribed handlers and
    // the sent progress. The stub is kept too, so the class isn't looked up again.
    if (_plugin) return _plugin;
    try {
        System::Device().GetClass(TargetClassName);  // throws if the device has no games service
        _plugin = New<AchievementsPluginAndroid>();
    } catch (const DeviceException&) {
        _plugin = New<AchievementsPluginStub>();
    }
    return _plugin;
}

// If at least one score isn't 0, all of them are sent, including zeros: {0: 0, 1: 50} reports both
// boards. The work is queued because the plugin may only be used on the main thread.
void ReportScores(const Dictionary<int32_t, int64_t>& scores) {
    if (!scores || scores.All([](const auto& each) { return each.Value == 0; })) return;
    MainThread::Enqueue("SocialManager_ReportBoardsStatistic", [scores] {
        for (const auto& [board, score] : scores)
            Log.InfoFormat("Report raiting: [Board={0}] [Score={1}]", board, score);
        Service<IAchievementsWrapper>()->Plugin()->ReportScore(scores);
    });
}

}
