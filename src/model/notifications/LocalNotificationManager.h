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
    /// Plans a notification, so that developers can see it. Does nothing if its time has passed, or if the player or
    /// the server's configuration has disabled its type. Also does nothing if another notification of this type is
    /// planned too soon before or after it. See `LocalNotification::PauseMinutes`. `notification` can be null.
    /// Thread-safe.
    ///
    /// To remind the player of something, let GetReminders() return it.
    virtual void Schedule(const Ref<LocalNotification>& notification) = 0;
    /// Plans several notifications. Unlike Schedule(), ignores which types the server's configuration disables.
    /// Thread-safe.
    virtual void ScheduleMultiple(const List<Ref<LocalNotification>>& notifications) = 0;
    /// Plans the notifications that invite the player to come back. Thread-safe.
    virtual void ScheduleNotifications(const UserReadGuard& user) = 0;
    /// Cancels the planned notification that has the same id as `notification`. Thread-safe.
    virtual void Cancel(const Ref<LocalNotification>& notification) = 0;
    /// Plans the notifications of GetReminders(), and cancels planned ones that are outdated. Keeps the notifications
    /// of ScheduleNotifications(). Thread-safe.
    virtual void Update(const UserReadGuard& user) {}
    /// Cancels all planned notifications of this player. Thread-safe.
    virtual void CancelAll() {}

    /// Plans all notifications of this player again. Call this when their texts or sounds may have changed.
    /// Thread-safe.
    void PlanAgain(const UserReadGuard& user);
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
    void Update(const UserReadGuard& user) override;
    void CancelAll() override;

private:
    /// Adds the notification to `_planned`, but doesn't save it yet. Returns the data that the device needs to show it.
    /// Returns null if the notification shouldn't be shown, for example because the player has disabled its type.
    Ref<NativeLocalNotification> Convert(const LocalNotification& notification);
    /// Cancels the planned notifications that aren't in `reminders`, and plans those that are missing.
    void Plan(const List<Ref<LocalNotification>>& reminders, bool isNovice);
    void SavePlanned() const;
    void CancelIds(const List<int32_t>& ids);

    std::atomic<bool> _isInitialized = false;
    /// The notifications that are planned on this device, including those for other accounts. Use this only on the main
    /// thread.
    List<Ref<PlannedLocalNotification>> _planned = List<Ref<PlannedLocalNotification>>::New();
};

}
