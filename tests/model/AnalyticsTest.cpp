/*
 * Checks what the client reports to advertising, crash and analytics services, and when it does
 * so. Tracked advertising events are read back from the log lines of the console logger. Calls to
 * the device's plugins are recorded as text in calls, and answers holds what the device returns to
 * queries. The notification tests also need the game server, and hold the client's threads so that
 * the report runs at a fixed point.
 */
#include "base/Number.h"
#include "core/EngineConsoleLogger.h"
#include "core/EventSubscriber.h"
#include "core/Locator.h"
#include "core/LogManager.h"
#include "model/analytics/AdvertisingManager.h"
#include "model/analytics/AnalyticsManager.h"
#include "model/analytics/TrackingCommands.h"
#include "model/player/Resources.h"
#include "model/player/User.h"
#include "model/player/UserGameData.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SignInResultDto.h"
#include "net/ServerTimeManager.h"
#include "platform/DeviceFixture.h"
#include "platform/analytics/FirebaseManager.h"
#include "platform/analytics/GoogleAnalytics.h"
#include "platform/crashes/CrashlyticsManager.h"
#include "support/GameServerFixture.h"
#include "support/HeldThreads.h"
#include "support/SteppedClock.h"

namespace vantrel {
namespace {

// Collects the names of tracked events from the log. Tests move the clock by hand, as several
// events depend on the number of days since the installation.
class AdvertisingTest : public DeviceFixture {
protected:
    AdvertisingTest() {
        Locator::Initialize();
        _subscriber.Subscribe(EngineConsoleLogger::LogAdded(), [this](const String& line) {
            constexpr std::string_view EventStart = "Event [Name=";
            const auto text = line.View();
            // Both parts of the text are required, so a line that mentions an event without
            // tracking it is skipped. From "Event [Name=deposit] was tracked" the bracket at 19
            // minus the 12 characters of EventStart leaves 7, which cuts out "deposit".
            if (const auto at = text.find(EventStart); at != text.npos && text.find("was tracked") != text.npos)
                tracked +=
                    std::string(text.substr(at + EventStart.size(), text.find(']', at) - at - EventStart.size())) + ' ';
        });
    }
    ~AdvertisingTest() override {
        // AppModel is reset while the Locator still holds its services.
        AppModel::Reset();
        Locator::Reset();
    }

    // Empties the text as it returns it, so each check sees only the events since the previous
    // one.
    std::string Tracked() { return std::exchange(tracked, ""); }

    const Ref<SteppedClock> clock = New<SteppedClock>();
    // Members are initialized in the order of their declaration, so the clock has to come before
    // the object that puts it to use.
    const Using<IClock> usingClock{clock};
    std::string tracked;

private:
    // Declared after tracked and therefore destroyed before it, so no log line can be added to a
    // string that is already gone.
    EventSubscriber _subscriber;
};

TEST_F(AdvertisingTest, ReportsMilestonesOnceAndOthersEveryTime) {
    auto& advertising = AppModel::Advertising();
    // Two rounds give one become_depositor but two deposits, because only the first is a
    // milestone.
    for (int i = 0; i < 2; ++i) {
        advertising.Report(EAdvertisingEvent::BecomeDepositor);
        advertising.Report(EAdvertisingEvent::Deposit);
    }
    EXPECT_EQ(Tracked(), "become_depositor deposit deposit ");
    // A level counts once it is reached or passed. Level 4 reports nothing, 9 reports the fifth
    // level, and 12 reports the tenth without repeating the fifth.
    advertising.TryReportReachesLevel(4);
    advertising.TryReportReachesLevel(9);
    advertising.TryReportReachesLevel(12);
    EXPECT_EQ(Tracked(), "reachesfifthlevel_count reaches10level_count ");
    EXPECT_TRUE(errors.empty());
    advertising.Report(EAdvertisingEvent::LevelUp);
    EXPECT_EQ(errors.back(), "Cannot track event 'LevelUp' as there is no information about this event.");

    advertising.Report(EAdvertisingEvent::FirstLoginFromDevice);
    advertising.Report(EAdvertisingEvent::FirstLoginFromDevice);
    // Makes the milestone available again, so three reports lead to two tracked events.
    advertising.ReportNextLoginAsFirst();
    advertising.Report(EAdvertisingEvent::FirstLoginFromDevice);
    EXPECT_EQ(Tracked(), "firstLoginFromDevice firstLoginFromDevice ");
}

TEST_F(AdvertisingTest, KnowsWhoComesBack) {
    const auto sessions = [&](int count) {
        for (int i = 0; i < count; ++i) AppModel::Advertising().ReportGameSessionStart();
        return Tracked();
    };
    EXPECT_EQ(sessions(1), "");
    // These are the second and third sessions of the first day, and the event is sent only once.
    // The retention events below are sent for each session of their day.
    EXPECT_EQ(sessions(2), "2_sessions_on_install_date ");
    clock->Advance(TimeSpan::FromDays(1));
    EXPECT_EQ(sessions(2), "day_1_retention day_1_retention ");
    clock->Advance(TimeSpan::FromDays(1));
    EXPECT_EQ(sessions(1), "");
    // The clock has now moved 1 + 1 + 5 = 7 days since the first session. Only days 1 and 7 have
    // an event here, so day 2 gave nothing.
    clock->Advance(TimeSpan::FromDays(5));
    EXPECT_EQ(sessions(1), "day_7_retention ");

    AppModel::Advertising().TryTrackInGameTime();
    AppModel::Advertising().TryTrackInGameTime();
    EXPECT_EQ(Tracked(), "fiveMinutsIngame ");
}

TEST_F(AdvertisingTest, CrashReportsGetLogsWithoutSecrets) {
    static constinit Logger Log("AdvertisingTest");
    AddClass("com.orvandi.crashlytics.CrashlyticsHelper");
    auto& advertising = AppModel::Advertising();
    advertising.Initialize();
    Log.Error("too early");
    answers.Set("CheckDependencies", Value::Of(0));
    Service<ICrashlyticsManager>()->Init();
    // Drops the calls made while starting up, so that the checks below see only what logging
    // causes.
    calls.clear();
    Log.Info("no breadcrumbs yet");
    EXPECT_TRUE(calls.empty());

    advertising.SetBreadcrumbEnabled(true);
    Log.Info(R"(Opened by {"url":"vb25://x?token=secret"})");
    Log.Error("Failed at http://a/?key=secret");
    // The information gives one call and the error gives two, the last of which is LogException.
    // The test has to stop here if the number differs, because the next lines index into calls.
    ASSERT_EQ(calls.size(), 3u);
    EXPECT_TRUE(calls[0].starts_with("Log "));
    EXPECT_TRUE(calls[2].starts_with("LogException "));
    for (const auto& call : calls) EXPECT_EQ(call.find("secret"), call.npos) << call;
}

TEST_F(AdvertisingTest, TheDevicesPluginsGetTheirArguments) {
    AddClass("com.orvandi.firebase.FirebaseHelper");
    FirebaseManager firebase([]() -> Ref<IFirebase> { return New<FirebaseAndroid>(); });
    // A screen logged before Init() is lost, but a user id set before it is kept and sent right
    // after Init.
    firebase.LogScreen("early");
    firebase.SetUserId("um5");
    firebase.Init();
    firebase.TrackVirtualCurrency("BuyTroops", 2.5, 7);
    firebase.LogQuestState(3);
    EXPECT_EQ(calls, (std::vector<std::string>{"Init", "SetUserIdFirebase um5",
                                               "ReportVirtualCurrency BuyTroops crystal 2.5 7",
                                               "TrackQuestState quest_completed prototype_id 3"}));
    calls.clear();
    AddClass("com.orvandi.googleanalytics.GoogleAnalyticsHelper");
    GoogleAnalyticsWrapper analytics(New<GoogleAnalyticsAndroid>());
    analytics.LogScreen("early");
    analytics.Init();
    analytics.LogEvent("main", "deposit", "", 0);
    ASSERT_EQ(calls.size(), 2u);
    EXPECT_TRUE(calls[0].starts_with("Init  5 False 100 False ")) << calls[0];
    // Arguments are joined by spaces, so the empty label shows up as two spaces in a row.
    EXPECT_EQ(calls[1], "LogEvent main deposit  0");
}

/// A test whose device has recorded two notifications.
class NotificationTrackingTest : public GameServerFixture, public ScriptedDevice {
protected:
    NotificationTrackingTest() {
        AddClass("com.orvandi.notifications.logs.NotificationTrackingHelper");
        // The device returns an array of strings, each of which is JSON again. The second entry is
        // the text "null", so the report has to cope with an entry that holds no notification.
        answers = {{"GetOpenReason", Value::Of(1)},
                   {"GetAllNotification",
                    Value::Of(R"(["{\"TypeId\":100,\"IsLocal\":true,\"Action\":2,\"GroupLabel\":\"b\"}","null"])")}};
        AppModel::ServerTime().SetUtcNow(DateTime(2026, 1, 1, 12));
        const auto user = New<User>();
        user->Id = 5;
        user->GameData = New<UserGameData>();
        AppModel::InitUser(user, List<int64_t>::New());
        SetFeatures({});
    }
    ~NotificationTrackingTest() override { AppModel::Reset(); }

    static void SetFeatures(const List<String>& parameters) {
        const auto signIn = New<SignInResultDto>();
        // A missing list is replaced by an empty one, so the settings always get a real list.
        signIn->SignInParameters = parameters ? parameters : List<String>::New();
        AppModel::Settings().SetFeatures(New<FeatureSettings>(*signIn));
    }
    /// Sends the report about notifications. Returns the calls to the device.
    std::string Track(bool atLaunch = false) {
        calls.clear();
        if (atLaunch)
            AppModel::Analytics().TrackNotificationAtLaunch();
        else
            AppModel::Analytics().TrackNotificationAtMoment();
        threads->RunAll();
        Frame();
        std::string all;
        for (const auto& call : calls)
            if (!call.starts_with("Get")) all += call + ' ';
        return all;
    }

    TestFolder folder;
    /// Runs the commands on the thread of the test.
    const Ref<HeldThreads> threads = New<HeldThreads>();
    const Using<IThreads> usingThreads{threads};
};

TEST_F(NotificationTrackingTest, ReportsWhatThePlayerDidWithNotifications) {
    EXPECT_EQ(Track(), "ChangeLastActionId 5 RemoveLogs ");
    EXPECT_NE(server.Get("log").find("LogNotificationClientActions"), std::string::npos);
    EXPECT_TRUE(errors.empty()) << errors.front();

    // The last notification is less than half an hour old, then more.
    answers.Set("GetLastNotificationDate", Value::Of(ToString(DateTime(2026, 1, 1, 11, 31).ToUnixMilliseconds())));
    // From 11:31 to 12:00 are 29 minutes, so the opening still counts as caused by the
    // notification. With 11:29 it is 31 minutes, and ChangeLastActionId is left out.
    EXPECT_EQ(Track(), "ChangeLastActionId 5 RemoveLogs ");
    answers.Set("GetLastNotificationDate", Value::Of(ToString(DateTime(2026, 1, 1, 11, 29).ToUnixMilliseconds())));
    EXPECT_EQ(Track(), "RemoveLogs ");

    answers.Set("GetOpenReason", Value::Of(2));
    SetFeatures({"notification_tracking_disabled"});
    EXPECT_EQ(Track(), "");
    // The feature stops the report at the moment of opening, but not the one at launch.
    EXPECT_EQ(Track(true), "ChangeLastActionId 1 RemoveLogs ");
}

TEST_F(NotificationTrackingTest, GoesOnAfterAFailure) {
    server.Post("faults", R"([{"Method": "EngineNotificationManager.LogNotificationClientActions", "Code": 5}])");
    // RemoveLogs is missing because the server has not accepted the report. The records must stay
    // on the device, or they would be lost. The same holds for the unreadable list below.
    EXPECT_EQ(Track(), "ChangeLastActionId 5 ChangeLastActionId 5 ");
    answers.Set("GetAllNotification", Value::Of("["));
    EXPECT_EQ(Track(), "ChangeLastActionId 5 ");
    answers.Set("GetAllNotification", Value::Of(R"(["{\"TypeId\":1}"])"));
    // Neither failure blocks later reports. With a readable list the usual two calls return.
    EXPECT_EQ(Track(), "ChangeLastActionId 5 RemoveLogs ");
}

}
}
