#pragma once

#include "base/Action.h"
#include "base/Object.h"
#include "base/String.h"
#include "core/EventNoExcept.h"
#include "core/settings/ProjectConfigurationObject.h"

namespace vantrel {

/// What the push service knows this build by: data/Config/PushNotificationsConfig.json.
class PushNotificationsConfig : public ProjectConfigurationObject<PushNotificationsConfig> {
    VANTREL_OBJECT(PushNotificationsConfig)
    String AndroidAppId = "";
};

/// Takes part in push notifications, which the device shows by itself. On the main thread; failures of the device's
/// side reach the caller. Where the device has no such plugin, nothing ever comes.
class IPushNotificationManager : public Interface {
public:
    virtual void Initialize() = 0;
    /// Under which the servers reach this device.
    virtual void OnTokenReceived(Action<const String&> callback) = 0;
    /// The device has loaded the notifications that arrived.
    virtual void OnNotificationLoaded(Action<> callback) = 0;
    virtual void SetRichNotificationCacheParams(bool needCaching) = 0;
};

class PushNotificationManager : public Implements<Object, IPushNotificationManager> {
public:
    PushNotificationManager();

    void Initialize() override;
    void OnTokenReceived(Action<const String&> callback) override;
    void OnNotificationLoaded(Action<> callback) override;
    void SetRichNotificationCacheParams(bool needCaching) override;

private:
    const EventNoExcept<const String&> _tokenReceived{"PushNotificationManager.TokenReceived"};
    const EventNoExcept<> _notificationLoaded{"PushNotificationManager.NotificationLoaded"};
};

/// The device's log of what the player did with notifications. As `IPushNotificationManager`; without the plugin it is
/// empty.
class IPushNotificationTracker : public Interface {
public:
    /// How the game was opened last, a `PushNotificationClientActionId`.
    virtual void ChangeLastActionId(int32_t id) = 0;
    /// 0 from the tray, 1 by the icon, 2 by a notification.
    virtual int32_t GetOpenReason() = 0;
    /// A JSON list of texts, each the JSON of a `NotificationData`.
    virtual String GetAllNotificationsJson() = 0;
    /// As JSON.
    virtual String GetLastNotificationDate() = 0;
    virtual void RemoveNotifications() = 0;
};

class PushNotificationTracker : public Implements<Object, IPushNotificationTracker> {
public:
    void ChangeLastActionId(int32_t id) override;
    int32_t GetOpenReason() override;
    String GetAllNotificationsJson() override;
    String GetLastNotificationDate() override;
    void RemoveNotifications() override;
};

}
