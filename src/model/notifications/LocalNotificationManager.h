#pragma once

#include <atomic>

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class LocalNotification;
class NativeLocalNotification;
class PlannedLocalNotification;
class UserReadGuard;

/// Has the device remind the player while the game is closed. Does nothing until a sign-in has initialized it, nor on a
/// device that can't. What goes wrong is logged: reminders stand in nobody's way.
class ILocalNotificationManager : public Interface {
public:
    /// After each sign-in, on the main thread.
    virtual void Initialize() = 0;
    /// Both leave out what the player doesn't want, what is due already, and what comes too close to others of its
    /// kind. From any thread; an absent reminder is none.
    virtual void Schedule(const Ref<LocalNotification>& notification) = 0;
    virtual void ScheduleMultiple(const List<Ref<LocalNotification>>& notifications) = 0;
    /// Those that ask the player to come back. On the main thread.
    virtual void ScheduleNotifications(const UserReadGuard& user) = 0;
    /// By its number. From any thread.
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
    /// Notes the reminder as planned; absent when it isn't to be shown.
    Ref<NativeLocalNotification> Convert(const LocalNotification& notification);
    void SavePlanned() const;

    std::atomic<bool> _isInitialized = false;
    /// What the device has been told, for all players, as it is stored. On the main thread.
    List<Ref<PlannedLocalNotification>> _planned = List<Ref<PlannedLocalNotification>>::New();
};

}
