/*
 * Connects the game to the device's plugins for push notifications and for their log. The
 * constructor of the manager registers a receiver object, and `Initialize` tells the push plugin
 * the receiver's name, so that tokens and load reports come back to it by method name. The
 * receiver passes them to two events, to which the game's callbacks subscribe. The tracker keeps
 * no state: its methods become static calls of the log plugin.
 */
#include "platform/notifications/PushNotifications.h"

#include "base/Register.h"
#include "core/LogManager.h"
#include "core/device/AndroidCallsHelper.h"
#include "core/device/DeviceReceivers.h"

namespace vantrel {

VANTREL_TYPE(PushNotificationsConfig, Object, FIELD(AndroidAppId))

namespace {

constinit Logger Log("PushNotificationsReceiver");

constexpr char ReceiverName[] = "NotificationsPluginReceiver";

class PushNotificationsReceiver : public Object {
    VANTREL_OBJECT(PushNotificationsReceiver)
    Action<const String&> OnTokenReceived;
    Action<> OnNotificationLoaded;

    void OnTokenReceivedCallback(const String& token) {
        // An empty token ends here and doesn't reach the subscribers.
        if (String::IsNullOrEmpty(token)) return Log.Warn("Received token is null or empty! Stop processing.");
        Log.Info("Push token received");
        OnTokenReceived(token);
    }
    void OnMessagesLoadedCallback() {
        Log.Info("Notification loaded");
        OnNotificationLoaded();
    }
};
VANTREL_TYPE(PushNotificationsReceiver, Object,
    METHOD(OnTokenReceivedCallback),
    METHOD(OnMessagesLoadedCallback))

const AndroidCallsHelper& PushApi() {
    static const auto& api = *new AndroidCallsHelper("com.orvandi.notifications.push.PushNotificationsApi");
    return api;
}

const AndroidCallsHelper& Tracking() {
    static const auto& tracking = *new AndroidCallsHelper("com.orvandi.notifications.logs.NotificationTrackingHelper");
    return tracking;
}

/// Calls a method of the device's plugin that tracks notifications. Returns an empty value if there is no plugin.
Value Track(const char* method, std::initializer_list<Value> arguments = {}) {
    return Tracking().Exists() ? Tracking().CallStaticMethod(method, arguments) : Value();
}

}

PushNotificationManager::PushNotificationManager() {
    auto receiver = New<PushNotificationsReceiver>();
    // Both actions are set before the receiver is registered, because its methods call them
    // without a check. The lambdas capture a copy of the event instead of `this`, so they don't
    // depend on the manager's lifetime. This relies on copies sharing their subscribers, as
    // callbacks subscribe to the member later.
    receiver->OnTokenReceived = [event = _tokenReceived](const String& token) { event.Dispatch(token); };
    receiver->OnNotificationLoaded = [event = _notificationLoaded] { event.Dispatch(); };
    DeviceReceivers::Add(ReceiverName, receiver);
}

void PushNotificationManager::Initialize() {
    if (PushApi().Exists())
        PushApi().CallStaticMethod(
            "Initialize", {Value::Of(PushNotificationsConfig::Instance()->AndroidAppId), Value::Of(ReceiverName)});
}

void PushNotificationManager::OnTokenReceived(Action<const String&> callback) {
    _tokenReceived.Subscribe(std::move(callback));
}

void PushNotificationManager::OnNotificationLoaded(Action<> callback) {
    _notificationLoaded.Subscribe(std::move(callback));
}

void PushNotificationManager::SetRichNotificationCacheParams(bool needCaching) {
    const AndroidCallsHelper rich("com.orvandi.notifications.rich.RichNotificationHelper");
    if (rich.Exists()) rich.CallStaticMethod("RichNotificationCaching", {Value::Of(needCaching), Value::Of(5)});
}

void PushNotificationTracker::ChangeLastActionId(int32_t id) { Track("ChangeLastActionId", {Value::Of(id)}); }
int32_t PushNotificationTracker::GetOpenReason() {
    const auto reason = Track("GetOpenReason");
    // Without a plugin, `Track` returns an empty value, which becomes 0 here. Callers can't tell
    // this from a start through the list of running applications.
    return reason.IsNull() ? 0 : reason.To<int32_t>();
}
String PushNotificationTracker::GetAllNotificationsJson() { return Track("GetAllNotification").To<String>(); }
String PushNotificationTracker::GetLastNotificationDate() { return Track("GetLastNotificationDate").To<String>(); }
void PushNotificationTracker::RemoveNotifications() { Track("RemoveLogs"); }

}
