#pragma once

#include "base/Action.h"
#include "base/Object.h"
#include "base/String.h"
#include "core/EventNoExcept.h"
#include "core/settings/ProjectConfigurationObject.h"

namespace vantrel {

/// Contains the id by which the push service knows this build. It is stored in
/// data/Config/PushNotificationsConfig.json.
class PushNotificationsConfig : public ProjectConfigurationObject<PushNotificationsConfig> {
    VANTREL_OBJECT(PushNotificationsConfig)
    String AndroidAppId = "";
};

/// Manages push notifications. The device itself shows them. Use this interface only on the main thread. If the
/// device's plugin fails, the functions throw. If the device has no plugin, the callbacks are never called.
class IPushNotificationManager : public Interface {
public:
    virtual void Initialize() = 0;
    /// Adds a callback that receives the token with which the servers can reach this device.
    virtual void OnTokenReceived(Action<const String&> callback) = 0;
    /// Adds a callback that is called each time the device's plugin has loaded newly arrived notifications. They can
    /// then be read with `IPushNotificationTracker`.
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

/// Reads the device's log of notifications and the player's reactions to them. Use this interface only on the main
/// thread. If the device's plugin fails, the functions throw. If the device has no plugin, the log is empty.
class IPushNotificationTracker : public Interface {
public:
    /// Changes the log entry of the newest notification. Stores how the player has opened the game after this
    /// notification, for example by a tap on it. `id` is a `PushNotificationClientActionId`.
    virtual void ChangeLastActionId(int32_t id) = 0;
    /// Returns where the player has tapped to open the game: 0 for the list of running applications, 1 for the game's
    /// icon, 2 for a notification.
    virtual int32_t GetOpenReason() = 0;
    /// Returns a JSON list of strings. Each string is a `NotificationData` as JSON.
    virtual String GetAllNotificationsJson() = 0;
    /// Returns the date and time of the newest notification as JSON.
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
