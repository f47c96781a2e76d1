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

/// Reports to the analytics service and to the game server how the game is used. Use this class only on the main
/// thread.
class AnalyticsManager : public Object {
public:
    // If an error occurs in one of the following functions, it is only logged.
    void LogScreen(const String& screen);
    void LogEvent(const String& category, const String& action, const String& label, int64_t count);
    void TrackGuideButton(GuideButtonType type);
    // Report which notifications the device has shown, and how the player has opened the game. Call
    // TrackNotificationAtMoment() when the game returns from the background, and TrackNotificationAtLaunch() at its
    // start.
    void TrackNotificationAtMoment();
    void TrackNotificationAtLaunch();

    // The following functions throw if there is an error.
    void LogRateResult(RateType type, int32_t mark, bool isGood);
    void LogViralitySharing(int32_t formType, bool buttonClicked, const String& appName,
                            std::optional<int64_t> questId);

private:
    void TrackNotifications(PushNotificationClientActionId actionId, bool isStart);
    /// Returns what the device has recorded about the notifications that it has shown. Returns null if there are no
    /// records.
    static List<Ref<PushNotificationClientAction>> ReadNotifications();

    bool _isSending = false;
};

}
