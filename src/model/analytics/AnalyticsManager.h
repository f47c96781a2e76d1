#pragma once

#include <optional>

#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class PushNotificationClientAction;
enum class GuideButtonType : int32_t;
enum class PushNotificationClientActionId : int32_t;
enum class RateType : int32_t;

/// Reports how the game is used: to the analytics and, where the server wants to know, to the game server. On the main
/// thread.
class AnalyticsManager : public Object {
public:
    // Failures of these are logged.
    void LogScreen(const String& screen);
    void LogEvent(const String& category, const String& action, const String& label, int64_t count);
    void TrackGuideButton(GuideButtonType type);
    /// What the device has noted about notifications, when the running game was brought forward and when it was
    /// started.
    void TrackNotificationAtMomemt();
    void TrackNotificationAtLaunch();

    // Failures of these reach the caller.
    void LogRateResult(RateType type, int32_t mark, bool isGood);
    void LogViralitySharing(int32_t formType, bool buttonClicked, const String& appName,
                            std::optional<int64_t> questId);

private:
    void TrackNotifications(PushNotificationClientActionId actionId, bool isNewGame);
    /// Absent when there are none.
    static List<Ref<PushNotificationClientAction>> ReadNotifications();

    /// A report is on its way.
    bool _isStarting = false;
};

}
