#pragma once

#include <atomic>

#include "base/DateTime.h"
#include "base/Object.h"
#include "base/String.h"
#include "core/EventSubscriber.h"
#include "model/analytics/AdvertisingEvents.h"

namespace vantrel {

class ExceptionRef;
class IAppTracking;
class ICrashlyticsManager;
class Resources;

/// The one place that tells attribution, analytics and crash reports what players do. What it tells is decided by one
/// table: under which name, to whom, and whether once for each installation or every time. From any thread, unless said
/// otherwise; a service that fails stands in nobody's way.
class AdvertisingManager : public Object {
public:
    AdvertisingManager();
    ~AdvertisingManager() override;

    /// From now on errors go into the crash reports.
    void Initialize();
    /// Asks the device whether the player may be followed, if it doesn't know yet. On the main thread.
    void RequestAppTracking();

    void Report(EAdvertisingEvent event);
    /// Players who come back a day and a week after their first launch, or twice on its day. On the main thread.
    void ReportGameSessionStart();
    void TryReportDayOneRetention(DateTime firstLaunchDate);
    void TryReportDaySevenRetention(DateTime firstLaunchDate);
    void TryReportReachesLevel(int32_t level);
    /// Costs next to nothing; called again and again while the player plays.
    void TryTrackIngameTime();
    /// From where a link brought the player. On the main thread.
    void ReportCampaign(const String& source, const String& campaign, const String& medium, const String& term,
                        const String& content);
    /// On the main thread.
    void SetUserId(const String& userId);
    /// The next login from this device counts as the first again. On the main thread.
    void Logout();

    /// Whether log lines go into the crash reports. On the main thread.
    void SetBreadcrumbEnabled(bool isEnabled);
    void LeaveBreadcrumb(const String& text);

    // What the analytics predict players by.
    /// Does nothing unless gems were spent.
    void FirebaseVirtualCurrency(FirebaseItemCategory itemCategory, const Ref<const Resources>& resources,
                                 int64_t itemId);
    void FirebaseLevelUp(int32_t level);
    void FirebaseJoinGroup(int64_t allianceId);
    void FirebaseTurorialComplete();
    void TryReportQuestData(int32_t prototypeId);

private:
    void LogException(const String& message, const ExceptionRef& exception);
    /// Does the work for the crash reporter, on the main thread, if there is one.
    template <class Work>
    void WithCrashReports(const char* tag, Work work);
    void TryReportRetention(DateTime firstLaunchDate, int32_t days, EAdvertisingEvent event);

    const Ref<IAppTracking> _appTracking;
    const DateTime _appStartTime;
    std::atomic<bool> _needTrackFiveMinuts = true;
    Ref<ICrashlyticsManager> _crashReports;
    EventSubscriber _errors, _breadcrumbs;
};

}
