#include "model/messages/NotificationWrapper.h"

#include <algorithm>

#include "model/army/BattleResult.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/Unit.h"
#include "model/army/UnitNotifications.h"
#include "model/commands/ResponseStep.h"
#include "model/config/StaticData.h"
#include "model/config/StaticNotificationData.h"
#include "model/heroes/GeneralNotifications.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemTypeId.h"
#include "model/market/BlackMarketNotifications.h"
#include "model/messages/BaseNotification.h"
#include "model/messages/EngineNotificationData.h"
#include "model/messages/Message.h"
#include "model/messages/MessageNotifications.h"
#include "model/messages/MessageTypeId.h"
#include "model/messages/PreferenceByCategory.h"
#include "model/player/Resources.h"
#include "model/player/User.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/player/UserUIData.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestNotifications.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"

namespace vantrel {

VANTREL_USER_PART(NotificationWrapper)

NotificationWrapper::NotificationWrapper(UserWrapper& owner)
    : FeatureWrapper(owner), _normalizationTime(GameData().NormalizationTime) {}

Ref<BaseNotification> NotificationWrapper::Dequeue() {
    if (_notifications.Count() == 0) return nullptr;
    const auto oldest = _notifications.First();
    _notifications.RemoveAt(0);
    return oldest;
}

bool NotificationWrapper::IsEnabled() const {
    const auto& data = GameData().EngineNotificationData;
    return !data || !data->InternalNotificationSettings ||
           !data->InternalNotificationSettings.GetValueOrDefault(AllDisabled);
}

NotificationState NotificationWrapper::GetNotificationState(int32_t typeId) const {
    const auto& data = GameData().EngineNotificationData;
    return data && data->NotificationSettings ? data->NotificationSettings.GetValueOrDefault(typeId)
                                              : NotificationState::Enabled;
}

NotificationState NotificationWrapper::GetStateForGroup(int32_t group) const {
    auto state = NotificationState::Enabled;
    const auto data = StaticData::Current()->GetNotificationGroupData(group);
    if (!data || !data->NotificationTypes) return state;
    for (const int32_t typeId : data->NotificationTypes) state = std::max(state, GetNotificationState(typeId));
    return state;
}

/// Returns the notification that shows the effect of a black market item (`Bmi`) that the player has just used. `count`
/// is the number of used items. `freeStorageBefore` is the free storage space before they were used. It is only needed
/// for bonus packs: resources that don't fit into the storage are lost, so the game doesn't show them.
Ref<BaseNotification> NotificationWrapper::GetBmiActivationNotification(const Ref<const BlackMarketItem>& item,
                                                                        const RewardRoom& freeStorageBefore,
                                                                        int32_t count) const {
    if (!item) return nullptr;
    switch (item->ItemTypeId()) {
        using enum BlackMarketItemTypeId;
    case ResourceItems: return New<ResourceItemActivatedNotification>(item, count);
    case GemChestItems: return New<GemChestActivatedNotification>(item);
    case VipActivatorItems: return New<VipActivatorActivatedNotification>(item);
    case StaticBonusPackItems: return New<StaticBonusActivatedNotification>(item, freeStorageBefore);
    case ResetDailyItems: return New<ResetDailyItemActivatedNotification>(item);
    case EffectItems: return New<EffectItemActivatedNotification>(item);
    default: return New<BlackMarketItemActivatedNotification>(item, count);
    }
}

Ref<BaseNotification> NotificationWrapper::GetBmiActivationNotification(const BlackMarketItem& item,
                                                                        const Ref<UserPrize>& subscriptionPrize) const {
    if (item.ItemTypeId() != BlackMarketItemTypeId::SubscriptionBonus) return nullptr;
    return New<SubscriptionGiftReceivedNotification>(subscriptionPrize);
}

/// Returns the notification that the player has completed a quest. Each category of quests has its own class of
/// notifications, because the game shows the rewards in different ways.
Ref<BaseNotification> NotificationWrapper::GetQuestCompletedNotification(const UserReadGuard& user,
                                                                         const Ref<QuestState>& state) const {
    if (!state) return nullptr;
    const auto quest = user.Quests().GetQuestById(state->QuestId);
    const UserRef stateRef(user, state);
    switch (quest->CategoryId) {
        using enum QuestCategoryId;
    case RaidStory: return New<RaidStoryCompletedNotification>(stateRef);
    case Daily: return New<DailyQuestCompletedNotification>(stateRef, quest->DailyQuestKind);
    case Tournament: return New<TournamentCompletedNotification>(stateRef);
    case Periodic: return New<PeriodicQuestCompletedNotification>(stateRef);
    default: return New<QuestCompletedNotification>(stateRef);
    }
}

/// Returns the notifications for a new message. The player is notified only about the types of messages that this
/// function lists. All other types get a plain `MessageReceivedNotification`, which the game never shows.
List<Ref<BaseNotification>> NotificationWrapper::GetMessageReceivedNotifications(const UserReadGuard& user,
                                                                                 const Ref<Message>& message) const {
    if (!message || !message->Body) return nullptr;
    const UserRef ref(user, message);
    switch (message->Body->TypeId) {
        using enum MessageTypeId;
    case BattleResult:
        // The first notification is only shown if some troops now have enough experience for their next rank.
        return {New<TroopsTierExperienceGainedNotification>(ref), GetBattleMessageNotification(user, message)};
    case ReinforcementArrived: return {New<ReinforcementArrivedNotification>(ref)};
    case ResourcesArrived: return {New<ResourcesArrivedNotification>(ref)};
    case AllianceRequestAccepted: return {New<AllianceRequestAcceptedNotification>(ref)};
    case TeleportationSucceeded:
    case TeleportationFailed: return {New<SectorTeleportationNotification>(ref)};
    default: return {New<MessageReceivedNotification>(ref)};
    }
}

/// Returns the notification for the report of a battle. The class of the notification depends on what the attackers
/// were sent to do, for example to rob the defender.
Ref<BaseNotification> NotificationWrapper::GetBattleMessageNotification(const UserReadGuard& user,
                                                                        const Ref<Message>& message) const {
    const UserRef ref(user, message);
    const auto& battle = message->Body->BattleResult;
    switch (battle ? battle->AttackerTroopsOrder : TroopsOrderId::None) {
        using enum TroopsOrderId;
    case Attack:
    case Robbery:
    case Occupation: return New<BattleMessageNotification>(ref);
    case Intelligence: return New<IntelligenceMessageNotification>(ref);
    case MissileStrike: return New<MissileStrikeNotification>(ref);
    case GeneralMonsterAttack: return New<GeneralMonsterAttackNotification>(ref);
    default: break;
    }
    // After all other battles, the player is notified only if the battle has deactivated a general in the player's
    // base. `GeneralDeactivatedNotification` is shown only in this case. A plain `MessageReceivedNotification` is never
    // shown.
    if (Features()->Generals->Enabled) return New<GeneralDeactivatedNotification>(ref);
    return New<MessageReceivedNotification>(ref);
}

/// Returns the notification that a unit has reached its target or has come home. Returns null if there is nothing to
/// announce. After an attack, the player gets a report instead.
Ref<BaseNotification> NotificationWrapper::GetUnitArrivedNotification(const Ref<Unit>& unit) const {
    if (!unit) return nullptr;
    const int64_t userId = User().Id;
    const auto& troops = unit->TroopsPayload;
    if (unit->StateMovingForward && troops) {
        // Announce only reinforcements for another player. Raid locations and the player's own places don't count as
        // another player.
        const bool isOrderedToHelp = troops->Order == TroopsOrderId::Reinforcement;
        const bool isForOtherPlayer =
            unit->TargetUserId != userId && unit->TargetTypeId != MapObjectTypeId::RaidLocation;
        return isOrderedToHelp && isForOtherPlayer ? New<ReinforcementArrivedToTargetNotification>() : nullptr;
    }
    const bool isHome = unit->StateMovingBack && unit->OwnerUserId == userId;
    if (!isHome) return nullptr;
    if (unit->TradingPayload) return New<TradingUnitReturnedNotification>();
    const bool hasResources = troops && troops->Resources && !troops->Resources->IsEmpty();
    if (hasResources && unit->TargetIsLocation()) return New<MineResourcesCollectedNotification>();
    // If the player orders troops out of the bunker, the game announces this at once. So don't announce their arrival
    // in the base too.
    if (troops && troops->Order == TroopsOrderId::Bunker) return nullptr;
    return New<UnitReturnedBackNotification>();
}

void NotificationWrapper::Enqueue(const Ref<BaseNotification>& notification) {
    _notifications.Add(notification);
    NotificationAdded.Enqueue();
}

void NotificationWrapper::Enqueue(const List<Ref<BaseNotification>>& notifications) {
    if (notifications.IsNullOrEmpty()) return;
    _notifications.AddRange(notifications);
    NotificationAdded.Enqueue();
}

/// Work that the player has paid to finish ends at exactly `_normalizationTime`, so this function drops its
/// notification. If the player should see it, call Enqueue() without a time.
void NotificationWrapper::Enqueue(const Ref<BaseNotification>& notification, DateTime time) {
    if (time > _normalizationTime) Enqueue(notification);
}

void NotificationWrapper::SetNormalizationTime(DateTime time) noexcept {
    _normalizationTime = std::max(_normalizationTime, time);
}

void NotificationWrapper::FlushSideNotifications() {
    Enqueue(_sideNotifications);
    _sideNotifications.Clear();
}

void NotificationWrapper::SaveInGameSettings(const Dictionary<int32_t, bool>& enabledByType) {
    if (!enabledByType) return;
    auto& data = GameData().EngineNotificationData;
    if (!data) data = New<EngineNotificationData>();
    data->InternalNotificationSettings = enabledByType;
}

void NotificationWrapper::SavePushSettings(const Dictionary<int32_t, NotificationState>& states) {
    if (!states) return;
    auto& data = GameData().EngineNotificationData;
    if (!data) data = New<EngineNotificationData>();
    data->NotificationSettings = states;
}

/// Stores which categories of notifications the player has switched on or off.
void NotificationWrapper::SavePreferences(const List<Ref<PreferenceByCategory>>& preferences) {
    if (!preferences) return;
    auto& ui = GameData().UiData;
    if (!ui) ui = New<UserUIData>();
    auto& settings = ui->UserNotificationSettings;
    if (!settings) settings = New<UserNotificationPreferenceData>();
    settings->Preferences = Dictionary<int32_t, Ref<UserNotificationPreference>>::New();
    for (const auto& item : preferences)
        settings->Preferences.Set(static_cast<int32_t>(item->Category), item->Preference);
}

VANTREL_RESPONSE_STEP(SideNotifications, [](UserEditGuard& user, const Ref<ResponseDto>&) {
    user.Notifications().FlushSideNotifications();
})

}
