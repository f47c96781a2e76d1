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

/// Reports the player's actions to the services for advertising, analytics and crash reports. A table in the source
/// file lists the events and the services that receive them. Functions can be called on any thread if their comment
/// doesn't say otherwise. Errors of a service are only logged.
class AdvertisingManager : public Object {
public:
    AdvertisingManager();
    ~AdvertisingManager() override;

    /// Sends all errors to the crash reporter from now on, and calls RequestAppTracking().
    void Initialize();
    /// Asks the player for the permission to be tracked, if the device doesn't know the answer yet. Call this on the
    /// main thread.
    void RequestAppTracking();

    void Report(EAdvertisingEvent event);
    /// Reports players who return one day or seven days after the first launch, or who play twice on the first day.
    /// Call this on the main thread.
    void ReportGameSessionStart();
    void TryReportDayOneRetention(DateTime firstLaunchDate);
    void TryReportDaySevenRetention(DateTime firstLaunchDate);
    void TryReportReachesLevel(int32_t level);
    /// Reports once when the player has been in the game for 5 minutes. This is a fast function that is called
    /// frequently.
    void TryTrackInGameTime();
    /// Reports the advertising campaign whose link has opened the game. Call this on the main thread.
    void ReportCampaign(const String& source, const String& campaign, const String& medium, const String& term,
                        const String& content);
    /// Sets the player's id for the crash reports and the analytics. Call this on the main thread.
    void SetUserId(const String& userId);
    /// The first sign-in on a device is reported only once (`FirstLoginFromDevice`). Call this on the main thread when
    /// the player signs out, so that the next sign-in is reported again.
    void ReportNextLoginAsFirst();

    /// Sets whether the crash reports contain the latest log messages (breadcrumbs). Call this on the main thread.
    void SetBreadcrumbEnabled(bool isEnabled);
    void LeaveBreadcrumb(const String& text);

    // The following functions report events to the analytics service. FirebaseVirtualCurrency() reports what the player
    // has spent gold on, and does nothing if no gold was spent.
    void FirebaseVirtualCurrency(FirebaseItemCategory itemCategory, const Ref<const Resources>& resources,
                                 int64_t itemId);
    void FirebaseLevelUp(int32_t level);
    void FirebaseJoinGroup(int64_t allianceId);
    void FirebaseTutorialComplete();
    void TryReportQuestData(int32_t prototypeId);

private:
    void LogException(const String& message, const ExceptionRef& exception);
    /// Calls `work` on the main thread with the crash reporter. Does nothing if there is no reporter.
    template <class Work>
    void WithCrashReports(const char* tag, Work work);
    void TryReportRetention(DateTime firstLaunchDate, int32_t days, EAdvertisingEvent event);

    const Ref<IAppTracking> _appTracking;
    const DateTime _appStartTime;
    std::atomic<bool> _needTrackFiveMinutes = true;
    Ref<ICrashlyticsManager> _crashReports;
    EventSubscriber _errors, _breadcrumbs;
};

}
