#include "model/notifications/LocalNotificationManager.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Guarded.h"
#include "core/MainThread.h"
#include "core/device/AndroidCallsHelper.h"
#include "json/JsonMain.h"
#include "model/config/StaticData.h"
#include "model/config/StaticNotificationData.h"
#include "model/messages/EngineNotificationData.h"
#include "model/messages/NotificationTypeId.h"
#include "model/messages/NotificationWrapper.h"
#include "model/notifications/LocalNotification.h"
#include "model/notifications/Reminders.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserGameData.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "net/ServerTimeManager.h"
#include "platform/notifications/NativeLocalNotification.h"
#include "services/accounts/AuthManager.h"
#include "services/game/GameCmdCoordinator.h"
#include "services/settings/SettingsExtensions.h"
#include "services/settings/SettingsManager.h"
#include "system/Clock.h"
#include "system/Device.h"
#include "system/System.h"
#include "system/Threads.h"

namespace vantrel {

class PlannedLocalNotification : public Object {
    VANTREL_OBJECT(PlannedLocalNotification)
    int32_t Id = 0;
    NotificationTypeId TypeId{};
    int64_t UserId = 0;
    DateTime FinishTime;
    bool IsTest = false;  // a developer wants to see the notification; isn't stored
};
VANTREL_TYPE(PlannedLocalNotification, Object,
    FIELD(Id, "i"),
    FIELD(TypeId, "t"),
    FIELD(UserId, "u"),
    FIELD(FinishTime, "k"))

namespace {

constinit Logger Log("LocalNotificationManager");

constexpr char SettingName[] = "LocalNotificationsManager_PlannedNotifications";

/// Returns false if the server's configuration disables this type of notification.
bool IsAllowed(NotificationTypeId typeId) {
    const auto data = StaticData::Current();
    if (!data || !data->NotificationsData) return false;
    const auto& disabledTypes = data->NotificationsData->DisabledNotificationTypeIds;
    return !disabledTypes || !disabledTypes.Contains(static_cast<int32_t>(typeId));
}

const AndroidCallsHelper& Plugin() {
    static const auto& plugin = *new AndroidCallsHelper("com.orvandi.notifications.local.LocalNotificationsApi");
    return plugin;
}

}

LocalNotificationManager::LocalNotificationManager() = default;
LocalNotificationManager::~LocalNotificationManager() = default;

/// Connects to the notifications of the device. Loads the list of notifications that earlier sessions have planned,
/// without those whose time has passed. Does nothing if the device doesn't support notifications.
void LocalNotificationManager::Initialize() {
    Guarded(Log, "Failed to initialize local notifications", [this] {
        _isInitialized = false;
        if (!Plugin().Exists()) return;
        // Only Android has an application context.
        const bool isAndroid = AndroidCallsHelper("android.app.Activity").Exists();
        Plugin().CallStaticMethod(
            "Initialize", {isAndroid ? AndroidCallsHelper::CallMethodFromActivity("getApplicationContext") : Value()});
        const auto storedNotifications = SettingsExtensions::Get<List<Ref<PlannedLocalNotification>>>(
            AppModel::Settings().Local, SettingName, /*deleteIfBroken=*/false);
        const DateTime now = AppModel::ServerTime().UtcNow();
        _planned =
            storedNotifications
                ? storedNotifications.Where([&](const auto& planned) { return planned && planned->FinishTime >= now; })
                : List<Ref<PlannedLocalNotification>>::New();
        _isInitialized = true;
    });
}

/// Plans a notification. The device shows it at the planned time, even if the game isn't running then. Does nothing if
/// `DisabledNotificationTypeIds`, a list in the server's configuration, contains the type of the notification.
void LocalNotificationManager::Schedule(const Ref<LocalNotification>& notification) {
    if (!notification || !_isInitialized || !IsAllowed(notification->TypeId)) return;
    MainThread::DispatchOrEnqueue("LocalNotificationsManager.Schedule", [self = Ref(this), notification] {
        Guarded(Log, "Failed to schedule a local notification", [&] {
            const auto native = self->Convert(*notification);
            if (!native) return;
            for (const auto& planned : self->_planned)
                if (planned->Id == native->Id) planned->IsTest = true;
            Plugin().CallStaticMethod("Schedule", {Value::Of(JsonMain::ToJsonStr(native))});
            self->SavePlanned();
        });
    });
}

/// Plans several notifications with a single call to the device. Doesn't check `DisabledNotificationTypeIds`, so the
/// server can't disable these notifications.
void LocalNotificationManager::ScheduleMultiple(const List<Ref<LocalNotification>>& notifications) {
    if (!notifications || !_isInitialized) return;
    MainThread::DispatchOrEnqueue("LocalNotificationsManager.Schedule", [self = Ref(this), notifications] {
        Guarded(Log, "Failed to schedule local notifications", [&] {
            auto nativeNotifications = List<Ref<NativeLocalNotification>>::New();
            for (const auto& notification : notifications)
                if (const auto native = self->Convert(*notification)) nativeNotifications.Add(native);
            if (nativeNotifications.Count() == 0) return;
            Plugin().CallStaticMethod("ScheduleMultiple", {Value::Of(JsonMain::ToJsonStr(nativeNotifications))});
            self->SavePlanned();
        });
    });
}

Ref<NativeLocalNotification> LocalNotificationManager::Convert(const LocalNotification& notification) {
    const DateTime deviceNow = System::Clock().UtcNow(), finishTime = notification.FinishTime;
    DateTime now = deviceNow;
    bool sound = true;
    Ref<PlannedLocalNotification> old;
    if (AppModel::IsActive()) {
        const auto state =
            AppModel::ReadUser().Notifications().GetNotificationState(static_cast<int32_t>(notification.TypeId));
        if (state == NotificationState::Disabled) return nullptr;
        sound = state == NotificationState::Enabled;
        now = AppModel::ServerTime().UtcNow();
        const auto pending = _planned.Where([&](const auto& planned) {
            return planned->TypeId == notification.TypeId && planned->UserId == AppModel::UserId() &&
                   planned->FinishTime >= now;
        });
        old = pending.FirstOrDefault([&](const auto& planned) { return planned->Id == notification.Id; });
        if (!old && notification.PauseMinutes && pending.Any([&](const auto& planned) {
                return (planned->FinishTime - finishTime).Duration().TotalMinutes() < *notification.PauseMinutes;
            }))
            return nullptr;
    }
    const int64_t delta = (finishTime - now).Ticks() / TimeSpan::TicksPerSecond;
    if (delta < 1) return nullptr;

    if (!old) {
        old = New<PlannedLocalNotification>();
        old->Id = notification.Id;
        old->TypeId = notification.TypeId;
        _planned.Add(old);
    }
    old->UserId = AppModel::UserId();
    old->FinishTime = finishTime;

    auto native = New<NativeLocalNotification>();
    native->Id = notification.Id;
    native->EnableSound = sound;
    native->Title = notification.Title();
    native->Message = notification.Message();
    native->FinishTimeSeconds = deviceNow.Ticks() / TimeSpan::TicksPerSecond + delta;
    native->DeltaSeconds = delta;
    native->TypeId = static_cast<int32_t>(notification.TypeId);
    native->ServerId = AppModel::Auth().GetCurrentClusterId().value_or(-1);
    return native;
}

void LocalNotificationManager::SavePlanned() const {
    AppModel::Settings().Local.SetString(SettingName, JsonMain::ToJsonStr(_planned));
    System::Threads().Run([] { LocalSettings().Save(); });  // the disk can be slow
}

/// Plans notifications that invite the player to come back. Runs at each sign-in and after a change of the settings,
/// and replaces the notifications that it has planned before. For example, the notifications for 2, 3, 7 and 28 days
/// after the sign-in appear only if the player doesn't play for so long.
void LocalNotificationManager::ScheduleNotifications(const UserReadGuard& user) {
    if (!_isInitialized) return;
    Guarded(Log, "Failed to plan the local notifications", [&] {
        using enum NotificationTypeId;
        using Flags = LocalNotificationFlags;
        auto plannedNotifications = List<Ref<LocalNotification>>::New();
        const auto add = [&](NotificationTypeId typeId, int32_t id, DateTime finishTime, const char* key) {
            plannedNotifications.Add(New<LocalNotification>(typeId, id, finishTime, key));
        };
        const DateTime now = user.RawGameData()->NormalizationTime, today = now.Date();
        add(Virality, Flags::SecondDayNotification, now.AddDays(2), "notification-2-day");
        add(Virality, Flags::ThirdDayNotification, now.AddDays(3), "notification-3-day");
        add(Virality, Flags::SeventhDayNotification, now.AddDays(7), "notification-7-day");
        add(Virality, Flags::TwentyEighthDayNotification, now.AddDays(28), "notification-28-day");

        // New players can't be attacked in their first days. Warn them before this protection ends. If it has already
        // ended, Convert() skips these notifications, because their time has passed.
        const DateTime registrationTime = user.Stats().RegistrationTime();
        const DateTime protectedUntil = registrationTime.AddDays(StaticData::Current()->NoviceUserDays);
        add(NoviceProtection, Flags::NoviceProtection1DaysLeft, protectedUntil.AddDays(-1),
            "notification-NoviceProtection1DaysLeft");
        add(NoviceProtection, Flags::NoviceProtection1HourLeft, protectedUntil.AddHours(-1),
            "notification-NoviceProtection1HourLeft");

        // The loyalty program has a reward for each day. Tomorrow's reward expires at the end of tomorrow, 48 hours
        // after the start of today. Remind the player one hour earlier.
        if (Features()->LoyaltyProgramEnabled)
            add(LoyaltyProgramExpired, Flags::LoyaltyProgramExpired, today.AddHours(47),
                "notification-LoyaltyProgramExpired");
        // New raid locations appear at midnight. Announce them only to beginners, and only if they have a base on the
        // map.
        constexpr int32_t MaxDaysOfBeginners = 7;
        if ((today - registrationTime.Date()).Days() <= MaxDaysOfBeginners && user.MapPos())
            add(AddedNewRaidLocations, Flags::AddedNewRaidLocations, today.AddHours(24),
                "notification-AddedNewRaidLocations");
        if (user.Quests().ShouldScheduleQuestNotification())
            plannedNotifications.Add(
                New<LocalNotification>(DailyQuestsRefresh, user.Quests().GetTimeForQuestNotification()));
        ScheduleMultiple(plannedNotifications);
    });
}

void LocalNotificationManager::Cancel(const Ref<LocalNotification>& notification) {
    if (!notification || !_isInitialized) return;
    MainThread::DispatchOrEnqueue("LocalNotificationsManager.Cancel", [self = Ref(this), id = notification->Id] {
        Guarded(Log, "Failed to cancel a local notification", [&] { self->CancelIds({id}); });
    });
}

void LocalNotificationManager::Update(const UserReadGuard& user) {
    if (!_isInitialized) return;
    const DateTime now = AppModel::ServerTime().UtcNow();
    const auto reminders = GetReminders(user).Where(
        [&](const auto& reminder) { return reminder->FinishTime > now && IsAllowed(reminder->TypeId); });
    const bool isNovice = user.Experience().Level() <= StaticData::Current()->NoviceUserLevel;
    MainThread::DispatchOrEnqueue("LocalNotificationsManager.Update", [self = Ref(this), reminders, isNovice] {
        // The player may have signed out in the meantime, or is signing out now.
        if (!AppModel::IsActive() || GameCmdCoordinator::IsStartBlocked()) return;
        Guarded(Log, "Failed to update the local notifications", [&] { self->Plan(reminders, isNovice); });
    });
}

void LocalNotificationManager::Plan(const List<Ref<LocalNotification>>& reminders, bool isNovice) {
    using enum NotificationTypeId;
    const auto isInvitation = [&](NotificationTypeId typeId) {
        return typeId == Virality || typeId == LoyaltyProgramExpired || typeId == AddedNewRaidLocations ||
               (typeId == NoviceProtection && isNovice);
    };
    const auto isSame = [](const LocalNotification& reminder, const PlannedLocalNotification& planned) {
        return planned.UserId == AppModel::UserId() && planned.Id == reminder.Id && planned.TypeId == reminder.TypeId;
    };
    // The client computes the times again for each update, and they can differ a little. Ignore such small differences.
    const auto hasMoved = [](const LocalNotification& reminder, const PlannedLocalNotification& planned) {
        constexpr double PrecisionSeconds = 10;
        return (planned.FinishTime - reminder.FinishTime).Duration().TotalSeconds() >= PrecisionSeconds;
    };
    const DateTime now = AppModel::ServerTime().UtcNow();
    _planned.RemoveAll([&](const auto& planned) { return planned->FinishTime < now; });
    // If the player finishes some work at once, its new reminder would appear in this second. Convert() refuses such a
    // reminder. So it can't replace the old one, which must be cancelled.
    const DateTime soon = now + TimeSpan::FromSeconds(1);
    const auto outdated = _planned.Where([&](const auto& planned) {
        return planned->UserId == AppModel::UserId() && !planned->IsTest && !isInvitation(planned->TypeId) &&
               !reminders.Any([&](const auto& reminder) {
                   return isSame(*reminder, *planned) &&
                          (reminder->FinishTime > soon || !hasMoved(*reminder, *planned));
               });
    });
    if (outdated.Count()) CancelIds(outdated.Select([](const auto& planned) { return planned->Id; }));
    ScheduleMultiple(reminders.Where([&](const auto& reminder) {
        return !_planned.Any([&](const auto& planned) {
            return isSame(*reminder, *planned) && (planned->IsTest || !hasMoved(*reminder, *planned));
        });
    }));
}

void LocalNotificationManager::CancelAll() {
    if (!_isInitialized) return;
    MainThread::DispatchOrEnqueue("LocalNotificationsManager.Cancel", [self = Ref(this)] {
        Guarded(Log, "Failed to cancel the local notifications", [&] {
            const auto own =
                self->_planned.Where([](const auto& planned) { return planned->UserId == AppModel::UserId(); });
            if (own.Count()) self->CancelIds(own.Select([](const auto& planned) { return planned->Id; }));
        });
    });
}

void ILocalNotificationManager::PlanAgain(const UserReadGuard& user) {
    Guarded(Log, "Failed to plan the local notifications again", [&] {
        CancelAll();
        ScheduleNotifications(user);
        Update(user);
    });
}

/// Cancels the planned notifications with these ids. The device then doesn't show them.
void LocalNotificationManager::CancelIds(const List<int32_t>& ids) {
    // Several accounts may have planned a notification with the same id, but the device keeps only one for each id. So
    // remove the notifications of all accounts with this id from the list.
    const auto remaining = _planned.Where([&](const auto& planned) { return !ids.Contains(planned->Id); });
    const bool hasChanged = remaining.Count() != _planned.Count();
    _planned = remaining;
    for (const int32_t id : ids) Plugin().CallStaticMethod("Cancel", {Value::Of(id)});
    if (hasChanged) SavePlanned();
}

}
