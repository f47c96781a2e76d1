#include "model/economy/TroopsCommands.h"

#include "base/Exception.h"
#include "base/Optional.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "core/AppModelOf.h"
#include "model/alliance/AllianceMissionWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/analytics/AdvertisingEvents.h"
#include "model/commands/RequestResponseManager.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/config/TroopsTypeInfo.h"
#include "model/economy/BoostTypeId.h"
#include "model/economy/ShopWrapper.h"
#include "model/map/TroopsWrapper.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/UserBlackMarketData.h"
#include "model/messages/NotificationTypeId.h"
#include "model/messages/NotificationWrapper.h"
#include "model/notifications/LocalNotification.h"
#include "model/notifications/LocalNotificationManager.h"
#include "model/player/ConstructionData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/NEvent.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Normalizer.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/SectorResources.h"
#include "model/player/UndoStep.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/quests/ComplexSource.h"
#include "model/quests/PeriodicQuestData.h"
#include "model/quests/QuestCompletion.h"
#include "model/sector/TrainingCompletedNotification.h"
#include "model/sector/Troops.h"
#include "model/sector/TroopsAddUndoState.h"
#include "model/sector/TroopsFactory.h"
#include "model/sector/TroopsFactoryWrapper.h"
#include "model/sector/UserTroopsData.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "model/settings/ShopSettings.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_TYPE(ClaimTroopsPackInput, Object, nullptr,
    FIELD(TroopsOrderId, "i"))

VANTREL_TYPE(ClaimTroopsPackOutput, Object, nullptr,
    FIELD(ChangedOrder, "c"),
    FIELD(StartedOrder, "s"))

BuyTroopsCmd::BuyTroopsCmd(const Ref<SceneObject>& sceneObject, bool instantBuy)
    : BuyCmd(UserRef(AppModel::ReadUserOrUseCurrent(), sceneObject), instantBuy, FirebaseItemCategory::BuyTroops) {
    if (!sceneObject->IsTroops()) throw ArgumentException("!IsTroops");
}

int64_t BuyTroopsCmd::Count() const { return _object->TroopsInfo->Count; }

/// Checks if the player can use this queue for the training. The second additional queue requires an item.
static void RequireQueue(const UserReadGuard& user, std::optional<int32_t> index) {
    if (!index || !Features()->FutureCity->Enabled || index == 1) return;
    if (index != 2)
        throw ClientLogicException(ErrorCode::Shop_WrongAdditionalQueueIndex, "Unknown additional queue index");
    if (!user.BlackMarket().HasItems(static_cast<int32_t>(BlackMarketItemId::AdditionalFutureUnitQueue)))
        throw ClientLogicException(ErrorCode::Shop_AdditionalTroopsQueueUnavailable,
                                   "Additional troops queue not available");
}

/// Checks if the player can train these troops for resources, or get them at once for gold. Purchases for gold are
/// limited per day.
void BuyTroopsCmd::Validate(const UserReadGuard& user, const Ref<BuyInput>& input) {
    BuyCmd::Validate(user, input);
    const auto& type = *_object->Type();
    Ref<Resources> price;
    if (input->BuyInstantly) {
        if (user.BlackMarket().TroopsPurchasesCount() >=
            StaticData::Current()->BlackMarketData->TroopsPurchasesDailyLimit)
            throw ClientLogicException(ErrorCode::Shop_ObjectLimitReached,
                                       "UnitShop Gold Purchase Daily Limit reached");
        price = user.Shop().GetInstantTroopsPrice(type, Count());
    } else {
        RequireQueue(user, _object->TroopsInfo->AdditionalQueueIndex);
        price = user.Shop().GetPrice(type, 1, true);
        if (price) price->Scale(static_cast<double>(Count()));
    }
    _payment.Require(user, price, "not enought resources");
}

void BuyTroopsCmd::PreEdit(UserEditGuard& user, const Ref<BuyInput>& input) {
    BuyCmd::PreEdit(user, input);
    if (input->BuyInstantly)
        BuyNow(user);
    else
        Order(user);
}

/// Adds troops that were bought for gold. They need no training.
void BuyTroopsCmd::BuyNow(UserEditGuard& user) {
    const auto& type = *_object->Type();
    const auto added = type.TroopsInfo->IsTrap()
                           ? user.Troops().Factory().AddTroops(type, Count())
                           : user.Troops().AddTroops(type.Id, Count(), Features()->HideTroopsToBunker);
    OnUndo([added](UserEditGuard& user) { user.Troops().RemoveTroops(*added); });
    const auto countPurchases = [](UserEditGuard& user, int32_t purchases) {
        user.BlackMarket().CountPurchases(&UserBlackMarketData::TroopsPurchasesCount, purchases);
    };
    countPurchases(user, 1);
    OnUndo([countPurchases](UserEditGuard& user) { countPurchases(user, -1); });
}

/// Adds the troops to a training queue.
void BuyTroopsCmd::Order(UserEditGuard& user) {
    const auto& info = *_object->TroopsInfo;
    const int32_t group = TroopsFactoryWrapper::GetGroupId(*_object->Type(), info.AdditionalQueueIndex);
    if (const auto first = user.Troops().Factory().GetFirstOrder(group); first && first->ConstructionInfo)
        _lastFinish = first->ConstructionInfo->ConstructionFinishTime;
    OnUndo(user.Troops().Factory().AddOrder(*_object->Type(), info.Count, user.Normalization().Time(),
                                            info.AdditionalQueueIndex, _firstOrderAdded));
}

/// Applies the end of the training that the server has sent, and counts the troops for quests and missions.
void BuyTroopsCmd::Edit(UserEditGuard& user, const Ref<BuyInput>& input, const Ref<BuyOutput>& output) {
    BuyCmd::Edit(user, input, output);
    const auto& type = *_object->Type();
    auto& factory = user.Troops().Factory();
    factory.MarkFast(type);
    const int32_t group = TroopsFactoryWrapper::GetGroupId(type, _object->TroopsInfo->AdditionalQueueIndex);
    if (const auto firstOrder = _firstOrderAdded ? factory.GetFirstOrder(group) : nullptr) {
        firstOrder->ConstructionInfo->ConstructionFinishTime = output->FinishTime;
        const TimeSpan remainingTime = factory.GetFirstOrderTotalTimeLeft(group).value_or(TimeSpan());
        AppModelOf<ILocalNotificationManager>::Impl()->Schedule(New<LocalNotification>(
            NotificationTypeId::TroopsFinished, user.Normalization().Time() + remainingTime, firstOrder->Id));
    }
    // The previous order was finished before the server received this one. The server has given the new order another
    // id, so request the complete state.
    if (output->FinishTime && Known(_lastFinish) <= output->Time) AppModel::ServerRequestResponse().SetFullRefresh();
    if (input->BuyInstantly) {
        factory.TellTroopsBuilt(type, Count());
        // Report the troops as an order that is already finished.
        factory.OnTroopsOrderChanged.Enqueue(
            New<TroopsOrder>(0, type.Id, Count(), _object->TroopsInfo->AdditionalQueueIndex));
    }
    const auto questSource = New<ComplexSource>();
    questSource->TroopsTypeId = type.Id;
    questSource->Count = Count();
    QuestCompletionPeriodic::TryComplete(user, PeriodicQuestPrototypeId::BuyTroops, questSource);
    user.Alliance().Missions().ProcessBuyTroops(type, Count());
}

/// Checks that the player's income in money is high enough to speed up the training. Finished troops cost upkeep.
void BuyTrainingBoostCmd::RequireMoneyBalance(const UserReadGuard& user) {
    const int64_t minBalance = StaticData::Current()->MinimalMoneyBalance;
    if (minBalance == 0) return;
    const double balance =
        NEventBase::CalculateSectorResources(user, user.Normalization().Time(), false)->RealPerHour->Money +
        NEventBase::CalculateTroopsResources(user)->Money;
    if (balance <= static_cast<double>(minBalance))
        throw ClientLogicException(ErrorCode::Shop_TooLowMoneyBalance, "Too low credits balance to boost troops");
}

void BuyTrainingBoostCmd::ValidateItem(const BlackMarketItem& item) const {
    if (Features()->Shop->SpecialBoostsForTroopsEnabled && !item.BoostData->ApplicableForTroops)
        throw ClientLogicException(ErrorCode::Boost_SpecialBoostForTroopsMustBeUsed,
                                   "Invalid item for boosting troops");
}

/// Speeds up an order by this time. If `time` is null, the order is finished now.
static void BoostOrder(TroopsOrder& order, DateTime now, std::optional<TimeSpan> time) {
    if (time) {
        order.BoostTime = time;
        order.BoostNormalizationTime = now;
    } else {
        order.ConstructionInfo->ConstructionFinishTime = now;
        order.ConstructionInfo->InstantFinish = true;
        order.FinishAll = true;
    }
}

BuyTroopsOrderBoostCmd::BuyTroopsOrderBoostCmd(const UserRef<TroopsOrder>& orderRef, bool sendNotification,
                                               BoostItems items)
    : BuyTrainingBoostCmd(items),
      _order(orderRef.Get(AppModel::ReadUserOrUseCurrent())),
      _sendNotification(sendNotification) {}

BoostTarget BuyTroopsOrderBoostCmd::Target() const { return {BoostTypeId::InstantTroopsOrder, _order->Id}; }
void BuyTroopsOrderBoostCmd::FillInput(const UserReadGuard& user, BuyBoostInput& input) {
    const auto order = user.Troops().Factory().GetOrder(_order->Id);
    if (!order || order->PendingCount < 1)
        throw ClientLogicException(ErrorCode::Boost_ObjectNotFoundOrNotConstructing,
                                   "Object not found or not constructing");
    RequireMoneyBalance(user);
}

/// Shortens the training of one order before the server has answered.
void BuyTroopsOrderBoostCmd::Boost(UserEditGuard& user) {
    OnUndo(Keep(*_order->ConstructionInfo));
    OnUndo([order = _order, oldFinishAll = _order->FinishAll, oldBoostTime = _order->BoostTime,
            oldNormalizationTime = _order->BoostNormalizationTime](UserEditGuard&) {
        order->FinishAll = oldFinishAll;
        order->BoostTime = oldBoostTime;
        order->BoostNormalizationTime = oldNormalizationTime;
    });
    BoostOrder(*_order, user.Normalization().Time(), ItemsTime());
}

void BuyTroopsOrderBoostCmd::OnBoosted(UserEditGuard& user) {
    if (_sendNotification) user.Notifications().Enqueue(New<TrainingOrderCompletedNotification>(UserRef(user, _order)));
}

BuyTroopsQueueBoostCmd::BuyTroopsQueueBoostCmd(int32_t troopsGroupId, BoostItems items)
    : BuyTrainingBoostCmd(items), _troopsGroupId(troopsGroupId) {}

BoostTarget BuyTroopsQueueBoostCmd::Target() const { return {BoostTypeId::InstantTroopsQueue, _troopsGroupId}; }
void BuyTroopsQueueBoostCmd::FillInput(const UserReadGuard& user, BuyBoostInput& input) {
    if (!user.Troops().Factory().GetOrders(_troopsGroupId).Any([](const auto& each) { return each->PendingCount > 0; }))
        throw ClientLogicException(ErrorCode::Boost_ObjectNotFoundOrNotConstructing, "Nothing is being trained");
    RequireMoneyBalance(user);
}

/// Shortens the training of all orders in the queue. Time that an order doesn't need is used for the next one.
void BuyTroopsQueueBoostCmd::Edit(UserEditGuard& user, const Ref<BuyBoostInput>& input,
                                  const Ref<BuyBoostOutput>& output) {
    const DateTime now = user.Normalization().Time();
    auto remainingBoost = ItemsTime();
    for (const auto& order : user.Troops().Factory().GetOrders(_troopsGroupId)) {
        BoostOrder(*order, now, remainingBoost);
        // Process the finished training now. The order then contains the time that it didn't need.
        Normalizer::Normalize(user, now);
        if (!remainingBoost) continue;
        remainingBoost = order->BoostTime;
        if (!remainingBoost) break;
    }
    BuyBoostCmd::Edit(user, input, output);
}

ClaimTroopsPackCmd::ClaimTroopsPackCmd(const UserRef<TroopsOrder>& orderRef)
    : UserEditCmd("ClaimTroopsPack", MakeInput<Input>([&](auto& input) {
                      input.TroopsOrderId = orderRef.Get(AppModel::ReadUserOrUseCurrent())->Id;
                  })),
      _order(orderRef.Get(AppModel::ReadUserOrUseCurrent())) {}

/// Adds trained troops that the player has to collect, and starts the next order if this one is complete.
void ClaimTroopsPackCmd::PreEdit(UserEditGuard& user, const Ref<Input>& input) {
    auto& factory = user.Troops().Factory();
    const auto added = factory.ClaimOrder(input->TroopsOrderId, _addedTroopsCount);
    OnUndo([order = _order, added, addedCount = _addedTroopsCount](UserEditGuard& user) {
        user.Troops().Factory().UndoClaimOrder(*added, order, addedCount);
    });
    // The order still has troops to train, so the next order must wait.
    if (_order->PendingCount > 0) return;
    _startedOrder = factory.StartNextOrder(TroopsFactoryWrapper::GetGroupId(*_order));
    if (_startedOrder)
        OnUndo([order = _startedOrder](UserEditGuard& user) { user.Troops().Factory().UndoStartNextOrder(*order); });
}

/// Applies the data of the orders that the server has sent.
void ClaimTroopsPackCmd::Edit(UserEditGuard& user, const Ref<Input>& input, const Ref<Output>& output) {
    const bool areSameOrders =
        (!_startedOrder || (output->StartedOrder && output->StartedOrder->Id == _startedOrder->Id)) &&
        (!output->ChangedOrder || output->ChangedOrder->Id == _order->Id);
    if (areSameOrders) {
        if (_startedOrder) _startedOrder->Update(user, output->StartedOrder);
        if (output->ChangedOrder) _order->Update(user, output->ChangedOrder);
    } else {
        // The player keeps the troops. Only the server knows which order is trained next.
        AppModel::ServerRequestResponse().SetFullRefresh();
    }
    EditOnFullUserRefresh(user, input, output);
}

void ClaimTroopsPackCmd::EditOnFullUserRefresh(UserEditGuard& user, const Ref<Input>&, const Ref<Output>&) {
    user.Notifications().Enqueue(New<TrainingOrderCompletedNotification>(UserRef(user, _order), _addedTroopsCount));
}

}
