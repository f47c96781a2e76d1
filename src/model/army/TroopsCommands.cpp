#include "model/army/TroopsCommands.h"

#include "base/Exception.h"
#include "base/Optional.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceMissionWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/analytics/AdvertisingEvents.h"
#include "model/army/TrainingCompletedNotification.h"
#include "model/army/Troops.h"
#include "model/army/TroopsAddUndoState.h"
#include "model/army/TroopsFactory.h"
#include "model/army/TroopsFactoryWrapper.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/UserTroopsData.h"
#include "model/commands/RequestResponseManager.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/economy/BoostTypeId.h"
#include "model/economy/ShopWrapper.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/UserBlackMarketData.h"
#include "model/messages/NotificationWrapper.h"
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
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "model/settings/ShopSettings.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_TYPE(ClaimTroopsPackInput, Object,
    FIELD(TroopsOrderId, "i"))

VANTREL_TYPE(ClaimTroopsPackOutput, Object,
    FIELD(ChangedOrder, "c"),
    FIELD(StartedOrder, "s"))

BuyTroopsCmd::BuyTroopsCmd(const Ref<SceneObject>& sceneObject, bool instantBuy)
    : BuyCmd(UserRef(AppModel::ReadUser(), sceneObject), instantBuy, FirebaseItemCategory::BuyTroops) {
    if (!sceneObject->IsTroops()) throw ArgumentException("!IsTroops");
}

int64_t BuyTroopsCmd::Count() const { return _object->TroopsInfo->Count; }

/// Throws if the player can't use this training queue. `index` is null for the main queue. There are two additional
/// queues: the first one is free, and the second one requires an item.
static void RequireQueue(const UserReadGuard& user, std::optional<int32_t> index) {
    constexpr int32_t FreeQueue = 1, ItemQueue = 2;
    // The additional queues belong to the city of the future. If the server has switched off this city, the client
    // doesn't check them.
    if (!index || !Features()->FutureCity->Enabled || index == FreeQueue) return;
    if (index != ItemQueue)
        throw ClientLogicException(ErrorCode::Shop_WrongAdditionalQueueIndex, "Unknown additional queue index");
    if (!user.BlackMarket().HasItems(static_cast<int32_t>(BlackMarketItemId::AdditionalFutureUnitQueue)))
        throw ClientLogicException(ErrorCode::Shop_AdditionalTroopsQueueUnavailable,
                                   "Additional troops queue not available");
}

/// Checks if the player can buy these troops. The player trains them for resources, or gets them at once for gold. The
/// number of purchases for gold is limited per day.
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
        price = user.Shop().GetPrice(type, /*level=*/1, /*withDiscount=*/true);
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

/// Gives the player the troops without training, because they were bought for gold. Counts the purchase for the daily
/// limit.
void BuyTroopsCmd::BuyNow(UserEditGuard& user) {
    const auto& type = *_object->Type();
    // Traps have their own store. Other troops go to the army or to the bunker.
    const auto added = type.TroopsInfo->IsTrap()
                           ? user.Troops().Factory().AddTroops(type, Count())
                           : user.Troops().AddTroops(type.Id, Count(), Features()->HideTroopsToBunker);
    AddUndo([added](UserEditGuard& user) { user.Troops().RemoveTroops(*added); });
    const auto countPurchases = [](UserEditGuard& user, int32_t purchases) {
        user.BlackMarket().CountPurchases(&UserBlackMarketData::TroopsPurchasesCount, purchases);
    };
    countPurchases(user, 1);
    AddUndo([countPurchases](UserEditGuard& user) { countPurchases(user, -1); });
}

/// Adds the troops to a training queue. If the queue is empty, their training starts at once, and `_hasTrainingStarted`
/// becomes true. Otherwise the troops wait until the order before them is trained. Stores the end of that training in
/// `_previousOrderEnd`, because Edit() must check if it had ended before the server received the new order.
void BuyTroopsCmd::Order(UserEditGuard& user) {
    const auto& info = *_object->TroopsInfo;
    const int32_t queueId = TroopsFactoryWrapper::GetGroupId(*_object->Type(), info.AdditionalQueueIndex);
    if (const auto first = user.Troops().Factory().GetFirstOrder(queueId); first && first->ConstructionInfo)
        _previousOrderEnd = first->ConstructionInfo->ConstructionFinishTime;
    AddUndo(user.Troops().Factory().AddOrder(*_object->Type(), info.Count, user.Normalization().Time(),
                                            info.AdditionalQueueIndex, _hasTrainingStarted));
}

/// Stores when the current training of this queue ends. `end` comes from the server. Troops are usually trained one by
/// one, so `end` can belong to the first unit of the order only.
static void SetTrainingEnd(UserEditGuard& user, int32_t queueId, std::optional<DateTime> end) {
    if (const auto order = user.Troops().Factory().GetFirstOrder(queueId))
        order->ConstructionInfo->ConstructionFinishTime = end;
}

/// Called when the server has accepted the purchase. Takes over the times of the training from the server, and counts
/// the troops for quests and missions.
void BuyTroopsCmd::Edit(UserEditGuard& user, const Ref<BuyInput>& input, const Ref<BuyOutput>& output) {
    BuyCmd::Edit(user, input, output);
    const auto& type = *_object->Type();
    const auto& queueIndex = _object->TroopsInfo->AdditionalQueueIndex;
    auto& factory = user.Troops().Factory();
    factory.MarkFast(type);  // ends the bonus for the first order of some types, which is trained faster
    if (_hasTrainingStarted)
        SetTrainingEnd(user, TroopsFactoryWrapper::GetGroupId(type, queueIndex), output->FinishTime);
    // The client has put the new order behind the previous one. But if the previous one had ended before the server
    // received the new order, the server has started the new order at once. Then the queues differ, so request the
    // complete state.
    const bool hadPreviousOrderEnded = Known(_previousOrderEnd) <= output->Time;  // false if there was none
    if (output->FinishTime && hadPreviousOrderEnded) AppModel::ServerRequestResponse().SetFullRefresh();
    if (input->BuyInstantly) {
        factory.ReportTrainedTroops(type, Count());
        // Screens update their troops when a training order changes. Troops that are bought at once have no order, so
        // report a new one that isn't in any queue.
        constexpr int64_t NoId = 0;
        factory.OnTroopsOrderChanged.Enqueue(New<TroopsOrder>(NoId, type.Id, Count(), queueIndex));
    }
    const auto questSource = New<ComplexSource>();
    questSource->TroopsTypeId = type.Id;
    questSource->Count = Count();
    QuestCompletionPeriodic::TryComplete(user, PeriodicQuestPrototypeId::BuyTroops, questSource);
    user.Alliance().Missions().ProcessBuyTroops(type, Count());
}

void BuyTrainingBoostCmd::RequireMoneyBalance(const UserReadGuard& user) {
    const int64_t minBalance = StaticData::Current()->MinimalMoneyBalance;
    if (minBalance == 0) return;
    const auto sectorResources =
        NEventBase::CalculateSectorResources(user, user.Normalization().Time(), /*excludeLocalStorage=*/false);
    // The money that the player gains per hour. The upkeep of the troops is a negative number, so add it.
    const double balance = sectorResources->RealPerHour->Money + NEventBase::CalculateTroopsResources(user)->Money;
    if (balance <= static_cast<double>(minBalance))
        throw ClientLogicException(ErrorCode::Shop_TooLowMoneyBalance, "Too low credits balance to boost troops");
}

void BuyTrainingBoostCmd::ValidateItem(const BlackMarketItem& item) const {
    if (Features()->Shop->SpecialBoostsForTroopsEnabled && !item.BoostData->ApplicableForTroops)
        throw ClientLogicException(ErrorCode::Boost_SpecialBoostForTroopsMustBeUsed,
                                   "Invalid item for boosting troops");
}

/// Shortens the training of an order. `time` is the time that the player's items save. If `time` is null, the player
/// has paid gold, and the whole order is finished. This function only sets fields of the order. `Normalizer` reads them
/// when it updates the player's state the next time, and then trains the troops.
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
    : BuyTrainingBoostCmd(items), _order(orderRef.Get(AppModel::ReadUser())), _sendNotification(sendNotification) {}

BoostTarget BuyTroopsOrderBoostCmd::Target() const { return {BoostTypeId::InstantTroopsOrder, _order->Id}; }
void BuyTroopsOrderBoostCmd::FillInput(const UserReadGuard& user, BuyBoostInput&) {
    const auto order = user.Troops().Factory().GetOrder(_order->Id);
    if (!order || order->PendingCount < 1)
        throw ClientLogicException(ErrorCode::Boost_ObjectNotFoundOrNotConstructing,
                                   "Object not found or not constructing");
    RequireMoneyBalance(user);
}

/// Shortens the training of one order before the server has answered.
void BuyTroopsOrderBoostCmd::Boost(UserEditGuard& user) {
    AddUndo(Keep(*_order->ConstructionInfo));
    AddUndo([order = _order, oldFinishAll = _order->FinishAll, oldBoostTime = _order->BoostTime,
            oldNormalizationTime = _order->BoostNormalizationTime](UserEditGuard&) {
        order->FinishAll = oldFinishAll;
        order->BoostTime = oldBoostTime;
        order->BoostNormalizationTime = oldNormalizationTime;
    });
    BoostOrder(*_order, user.Normalization().Time(), ItemsTime());
}

void BuyTroopsOrderBoostCmd::OnBoosted(UserEditGuard& user) {
    // Pass the number of troops now. On servers where the player claims trained troops, the order is empty when the
    // notification appears.
    if (_sendNotification)
        user.Notifications().Enqueue(
            New<TrainingOrderCompletedNotification>(UserRef(user, _order), _order->TotalCount));
}

BuyTroopsQueueBoostCmd::BuyTroopsQueueBoostCmd(int32_t troopsGroupId, BoostItems items)
    : BuyTrainingBoostCmd(items), _queueId(troopsGroupId) {}

BoostTarget BuyTroopsQueueBoostCmd::Target() const { return {BoostTypeId::InstantTroopsQueue, _queueId}; }
void BuyTroopsQueueBoostCmd::FillInput(const UserReadGuard& user, BuyBoostInput&) {
    if (!user.Troops().Factory().GetOrders(_queueId).Any([](const auto& each) { return each->PendingCount > 0; }))
        throw ClientLogicException(ErrorCode::Boost_ObjectNotFoundOrNotConstructing, "Nothing is being trained");
    RequireMoneyBalance(user);
}

/// Called when the server has accepted the boost of a whole queue. If the player has paid gold, all orders are finished
/// now. If the player has used items, they save a certain time. The first order uses as much of it as it needs, and the
/// rest shortens the next ones.
void BuyTroopsQueueBoostCmd::Edit(UserEditGuard& user, const Ref<BuyBoostInput>& input,
                                  const Ref<BuyBoostOutput>& output) {
    const DateTime now = user.Normalization().Time();
    auto remainingTime = ItemsTime();
    const bool isPaidWithGold = !remainingTime;
    for (const auto& order : user.Troops().Factory().GetOrders(_queueId)) {
        BoostOrder(*order, now, remainingTime);
        Normalizer::Normalize(user, now);  // shortens the training, and leaves the unused time in `BoostTime`
        if (isPaidWithGold) continue;
        remainingTime = order->BoostTime;
        if (!remainingTime) break;  // this order has used all of the time
    }
    BuyBoostCmd::Edit(user, input, output);
}

ClaimTroopsPackCmd::ClaimTroopsPackCmd(const UserRef<TroopsOrder>& orderRef)
    : UserEditCmd("ClaimTroopsPack",
                  MakeInput<Input>([&](auto& input) { input.TroopsOrderId = orderRef.Get(AppModel::ReadUser())->Id; })),
      _order(orderRef.Get(AppModel::ReadUser())) {}

/// Trained troops stay in their order until the player claims them. Adds them to the player's army before the server
/// has answered. If the order has no untrained troops left, the next order in the queue starts.
void ClaimTroopsPackCmd::PreEdit(UserEditGuard& user, const Ref<Input>& input) {
    auto& factory = user.Troops().Factory();
    const auto added = factory.ClaimOrder(input->TroopsOrderId, _addedTroopsCount);
    AddUndo([order = _order, added, addedCount = _addedTroopsCount](UserEditGuard& user) {
        user.Troops().Factory().UndoClaimOrder(*added, order, addedCount);
    });
    if (_order->PendingCount > 0) return;
    _startedOrder = factory.StartNextOrder(TroopsFactoryWrapper::GetGroupId(*_order));
    if (_startedOrder)
        AddUndo([order = _startedOrder](UserEditGuard& user) { user.Troops().Factory().UndoStartNextOrder(*order); });
}

/// Called when the server has accepted the command. PreEdit() has already moved the troops of one order and started the
/// next order. If the server has done the same, takes over its values, such as the exact times. Otherwise requests the
/// complete state. For example, the last soldier of the order may have been ready when the request reached the server.
/// Then the server has moved one soldier more, and has started the next order.
void ClaimTroopsPackCmd::Edit(UserEditGuard& user, const Ref<Input>&, const Ref<Output>& output) {
    const auto& changed = output->ChangedOrder;  // null if no troops are left in the order
    const auto& started = output->StartedOrder;
    const bool isSameOrderStarted = started ? _startedOrder && started->Id == _startedOrder->Id : !_startedOrder;
    const bool isSameRestLeft = changed ? changed->Id == _order->Id && changed->TotalCount == _order->TotalCount
                                        : _order->TotalCount == 0;
    if (isSameOrderStarted && isSameRestLeft) {
        if (started) _startedOrder->Update(user, started);
        if (changed) _order->Update(user, changed);
    } else {
        AppModel::ServerRequestResponse().SetFullRefresh();
    }
}

/// Notifies the player that the training is finished.
void ClaimTroopsPackCmd::Finish(UserEditGuard& user, const Ref<Input>&, const Ref<Output>&) {
    user.Notifications().Enqueue(New<TrainingOrderCompletedNotification>(UserRef(user, _order), _addedTroopsCount));
}

}
