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

/// What the player is to be told in the game, and which of it he wants to be told.
class NotificationWrapperReadOnly : public FeatureWrapper {
public:
    explicit NotificationWrapperReadOnly(UserWrapper& owner);

    /// In `InternalNotificationSettings`: all are off.
    static constexpr int32_t AllDisabled = -1;

    const UserEvent<> NotificationAdded{"NotificationWrapper.NotificationAdded"};

    /// The oldest one that waits, taken out; absent when there is none.
    Ref<BaseNotification> Dequeue();
    /// What happened until then was told already.
    DateTime NormalizationTime() const noexcept { return _normalizationTime; }

    bool IsEnabled() const;
    NotificationState GetNotificationState(int32_t typeId) const;
    /// The most restrictive one of its types.
    NotificationState GetStateForGroup(int32_t group) const;

    // These make a notification and don't queue it. Absent where nothing is to be told.
    /// `room` is what the stores had for what the item brings.
    Ref<BaseNotification> GetBmiActivationNotification(const Ref<const BlackMarketItem>& item,
                                                       const RewardRoom& room = {}, int32_t count = 1) const;
    /// `subscriptionPrize` is what the activation brought.
    Ref<BaseNotification> GetBmiActivationNotification(const BlackMarketItem& item,
                                                       const Ref<UserPrize>& subscriptionPrize) const;
    Ref<BaseNotification> GetQuestCompletedNotification(const UserReadGuard& user, const Ref<QuestState>& state) const;
    List<Ref<BaseNotification>> GetMessageReceivedNotifications(const UserReadGuard& user,
                                                                const Ref<Message>& message) const;
    Ref<BaseNotification> GetBattleMessageNotification(const UserReadGuard& user, const Ref<Message>& message) const;
    Ref<BaseNotification> GetUnitArrivedNotification(const Ref<Unit>& unit) const;

protected:
    List<Ref<BaseNotification>> _notifications = List<Ref<BaseNotification>>::New();
    DateTime _normalizationTime;
};

class NotificationWrapper : public NotificationWrapperReadOnly {
public:
    using NotificationWrapperReadOnly::NotificationWrapperReadOnly;

    void Enqueue(const Ref<BaseNotification>& notification);
    void Enqueue(const List<Ref<BaseNotification>>& notifications);
    /// For an event of that time: one that was simulated before isn't told again.
    void Enqueue(const Ref<BaseNotification>& notification, DateTime time);
    /// Only ever goes forward.
    void SetNormalizationTime(DateTime time) noexcept;

    /// Holds one back until the answer that it is part of has been applied as a whole.
    void EnqueueSide(const Ref<BaseNotification>& notification) { _sideNotifications.Add(notification); }
    void FlushSideNotifications();

    // What the server has accepted, in place of what there was. Absent changes nothing.
    void SaveInGameSettings(const Dictionary<int32_t, bool>& enabledByType);
    void SavePushSettings(const Dictionary<int32_t, NotificationState>& states);
    void SavePreferences(const List<Ref<PreferenceByCategory>>& preferences);

private:
    List<Ref<BaseNotification>> _sideNotifications = List<Ref<BaseNotification>>::New();
};

}
