#pragma once

#include <atomic>

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class LocalNotification;
class NativeLocalNotification;
class PlannedLocalNotification;
class UserReadGuard;

/// Plans notifications that the device shows while the game is closed. Does nothing before the first sign-in, or if the
/// device doesn't support notifications. Errors are only logged.
class ILocalNotificationManager : public Interface {
public:
    /// Loads the notifications that are already planned. Call this on the main thread after each sign-in.
    virtual void Initialize() = 0;
    /// Plan notifications. Leave out those that the player has disabled, that are in the past, or that are too close to
    /// others of the same type. Schedule() also leaves out the types that the server's configuration disables. Both
    /// functions can be called on any thread. The argument can be null.
    virtual void Schedule(const Ref<LocalNotification>& notification) = 0;
    virtual void ScheduleMultiple(const List<Ref<LocalNotification>>& notifications) = 0;
    /// Plans the notifications that invite the player to come back. Call this on the main thread.
    virtual void ScheduleNotifications(const UserReadGuard& user) = 0;
    /// Cancels the notification with this id. Can be called on any thread.
    virtual void Cancel(const Ref<LocalNotification>& notification) = 0;
};

class LocalNotificationManager : public Implements<Object, ILocalNotificationManager> {
public:
    LocalNotificationManager();
    ~LocalNotificationManager() override;

    void Initialize() override;
    void Schedule(const Ref<LocalNotification>& notification) override;
    void ScheduleMultiple(const List<Ref<LocalNotification>>& notifications) override;
    void ScheduleNotifications(const UserReadGuard& user) override;
    void Cancel(const Ref<LocalNotification>& notification) override;

private:
    /// Adds the notification to `_planned`, and returns it in the form for the Android plugin. Returns null if the
    /// notification shouldn't be shown, for example because the player has disabled its type.
    Ref<NativeLocalNotification> Convert(const LocalNotification& notification);
    void SavePlanned() const;

    std::atomic<bool> _isInitialized = false;
    /// The notifications that are planned on this device, for all players. Use this only on the main thread.
    List<Ref<PlannedLocalNotification>> _planned = List<Ref<PlannedLocalNotification>>::New();
};

}
