#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/List.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"
#include "model/player/RewardRoom.h"

namespace vantrel {

class BaseNotification;
class BlackMarketItem;
class Message;
class PreferenceByCategory;
class QuestState;
class Unit;
class UserPrize;
class UserReadGuard;
enum class NotificationState : int32_t;

/// The notifications that the game shows to the player, and the player's settings for them.
class NotificationWrapper : public FeatureWrapper {
public:
    explicit NotificationWrapper(UserWrapper& owner);

    /// A key in `InternalNotificationSettings`. If its value is true, all notifications in the game are disabled.
    static constexpr int32_t AllDisabled = -1;

    const UserEvent<> NotificationAdded{"NotificationWrapper.NotificationAdded"};

    /// Removes and returns the oldest pending notification, or null if the queue is empty.
    Ref<BaseNotification> Dequeue();
    /// Returns the time up to which the player's state was calculated (normalized). Earlier events aren't announced any
    /// more, because the player was already notified about them.
    DateTime NormalizationTime() const noexcept { return _normalizationTime; }

    bool IsEnabled() const;
    NotificationState GetNotificationState(int32_t typeId) const;
    /// Returns the strictest state of all types in the group. `Disabled` is stricter than `EnabledWithoutSound`.
    NotificationState GetStateForGroup(int32_t group) const;

    // The functions `Get...Notification` create notifications but don't queue them. They return null if there is
    // nothing to announce.

    /// Creates the notification that `count` items from the black market were used. Only bonus packs need
    /// `freeStorageBefore`, the free storage space before they were used. Resources that don't fit into the storage are
    /// lost, so the notification doesn't show them.
    Ref<BaseNotification> GetBmiActivationNotification(const Ref<const BlackMarketItem>& item,
                                                       const RewardRoom& freeStorageBefore = {},
                                                       int32_t count = 1) const;
    /// Creates the notification that the player has received `subscriptionPrize` by using `item`. Returns null if
    /// `item` isn't a `SubscriptionBonus`, because only such items bring this prize.
    Ref<BaseNotification> GetBmiActivationNotification(const BlackMarketItem& item,
                                                       const Ref<UserPrize>& subscriptionPrize) const;
    Ref<BaseNotification> GetQuestCompletedNotification(const UserReadGuard& user, const Ref<QuestState>& state) const;
    List<Ref<BaseNotification>> GetMessageReceivedNotifications(const UserReadGuard& user,
                                                                const Ref<Message>& message) const;
    Ref<BaseNotification> GetBattleMessageNotification(const UserReadGuard& user, const Ref<Message>& message) const;
    Ref<BaseNotification> GetUnitArrivedNotification(const Ref<Unit>& unit) const;

    void Enqueue(const Ref<BaseNotification>& notification);
    void Enqueue(const List<Ref<BaseNotification>>& notifications);
    /// Enqueues a notification about an event that happened at `time`. Does nothing if the event was already announced.
    void Enqueue(const Ref<BaseNotification>& notification, DateTime time);
    /// Call this after the player's state was calculated up to `time`. Events up to this time aren't announced any
    /// more. Ignores `time` if it is earlier than the stored time.
    void SetNormalizationTime(DateTime time) noexcept;

    /// Holds a notification back until the server's whole response was applied. Then FlushSideNotifications() enqueues
    /// the notification, so that its receivers see the complete new state.
    void EnqueueSide(const Ref<BaseNotification>& notification) { _sideNotifications.Add(notification); }
    void FlushSideNotifications();

    // Store settings that the server has accepted. Null changes nothing.
    void SaveInGameSettings(const Dictionary<int32_t, bool>& enabledByType);
    void SavePushSettings(const Dictionary<int32_t, NotificationState>& states);
    void SavePreferences(const List<Ref<PreferenceByCategory>>& preferences);

private:
    List<Ref<BaseNotification>> _notifications = List<Ref<BaseNotification>>::New();
    DateTime _normalizationTime;
    List<Ref<BaseNotification>> _sideNotifications = List<Ref<BaseNotification>>::New();
};

}
