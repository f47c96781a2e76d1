/*
 * Finds orders in the training queues and moves trained troops out of them into the player's army.
 * All queues share one list in the game data, and a lookup picks out a queue by the group id
 * worked out for each order. A claim takes the ready troops from an order, has `AddTroops` place
 * them, shrinks or removes the order, then reports to statistics, quests and listeners. It doesn't
 * start the next order: that is the separate step `StartNextOrder`.
 */
#include "model/sector/TroopsFactoryWrapper.h"

#include "base/Number.h"
#include "core/AppModel.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/TroopsTypeInfo.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectWrapper.h"
#include "model/map/TroopsWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/StatsWrapper.h"
#include "model/player/User.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"
#include "model/quests/ComplexSource.h"
#include "model/quests/PeriodicQuestData.h"
#include "model/quests/QuestCompletion.h"
#include "model/sector/SectorWrapper.h"
#include "model/sector/Troops.h"
#include "model/sector/TroopsAddUndoState.h"
#include "model/sector/TroopsFactory.h"
#include "model/sector/UserTroopsData.h"
#include "services/errors/ClientLogicException.h"
#include "services/errors/ErrorCode.h"
#include "services/settings/FeatureSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/settings/features/ShopSettings.h"

namespace vantrel {

List<Ref<TroopsOrder>> TroopsFactoryWrapperReadOnly::Orders() const {
    const auto& troops = GameData().TroopsData;
    // The fallback list belongs to no player data, so an order added to it would be lost.
    return troops && troops->TroopsFactory && troops->TroopsFactory->Orders ? troops->TroopsFactory->Orders
                                                                            : List<Ref<TroopsOrder>>::New();
}

int32_t TroopsFactoryWrapperReadOnly::GetGroupId(const TroopsOrder& order) {
    const auto& troops = *order.ConstructibleType()->TroopsInfo;
    // With index 2, an order for troops of the future is in queue `AdditionalOrders_Start` + 2;
    // for other troops the index is ignored. The type and its troops info must exist, which
    // `IsInGroup` checks before it calls.
    return order.AdditionalQueueIndex && troops.IsFutureTroop()
               ? static_cast<int32_t>(TroopsGroupId::AdditionalOrders_Start) + *order.AdditionalQueueIndex
               : static_cast<int32_t>(troops.GroupId);
}

/// An order that the configuration doesn't know is in no queue.
static bool IsInGroup(const TroopsOrder& order, int32_t groupId) {
    const auto type = order.ConstructibleType();
    return type && type->TroopsInfo && TroopsFactoryWrapperReadOnly::GetGroupId(order) == groupId;
}

Ref<TroopsOrder> TroopsFactoryWrapperReadOnly::GetFirstOrder(int32_t groupId) const {
    return Orders().FirstOrDefault([&](const auto& order) { return IsInGroup(*order, groupId); });
}

Ref<TroopsOrder> TroopsFactoryWrapperReadOnly::GetFirstNotStartedOrder(int32_t groupId) const {
    return Orders().FirstOrDefault([&](const auto& order) {
        // An order with nothing pending only waits to be claimed, and one with a finish time is
        // already in training, so both are passed over.
        return order->PendingCount > 0 && !order->ConstructionInfo->ConstructionFinishTime &&
               IsInGroup(*order, groupId);
    });
}

std::optional<TimeSpan> TroopsFactoryWrapperReadOnly::GetOrderTotalTimeLeft(const Ref<TroopsOrder>& order,
                                                                            bool includeWaiting) const {
    if (!order) return std::nullopt;
    const auto left = order->ConstructionInfo->LeftTime();
    const bool claimed = AppModel::Settings().Features()->Shop->ClaimedTroopsOrdersEnabled;
    // With this setting on, the time of a running step is the whole answer, even if more troops
    // are pending.
    if (claimed && (left || !includeWaiting)) return left;
    if (!order->ConstructibleType()) return std::nullopt;
    const auto unit = TimeSpan(GameData().ConstructionData->GetConstructionTicks(*order, 0, false));
    // The unit in training is covered by `left`, so it isn't counted again. With 5 pending, 60
    // seconds each and 40 seconds left, the result is 4 * 60 + 40 = 280 seconds.
    const int64_t waiting = order->PendingCount - (left ? 1 : 0);
    return TimeSpan::FromSeconds(unit.TotalSeconds() * static_cast<double>(waiting) +
                                 left.value_or(TimeSpan()).TotalSeconds());
}

List<Ref<TroopsOrder>> TroopsFactoryWrapperReadOnly::GetOrdersInProgress() const {
    return Orders().Where(
        [](const auto& order) { return order->ConstructionInfo && order->ConstructionInfo->ConstructionStartTime; });
}

Ref<TroopsAddUndoState> TroopsFactoryWrapper::AddTroops(const SceneObjectType& type, int64_t count) {
    auto& data = *GameData().TroopsData;
    const auto trained = New<Troops>(type.Id, count);
    // Traps come first because they have their own storage, even when a bunker is active.
    if (type.TroopsInfo->IsTrap()) {
        if (!data.TrapsStorage) data.TrapsStorage = New<Troops>();
        data.TrapsStorage->AddTroops(*trained);
        return New<TroopsAddUndoState>(nullptr, nullptr, nullptr, trained);
    }
    if (!Owner().Sector->HasActiveBunker()) {
        if (!data.Troops) data.Troops = New<Troops>();
        data.Troops->AddTroops(*trained);
        return New<TroopsAddUndoState>(trained, nullptr, nullptr, nullptr);
    }
    auto& troops = *Owner().Troops;
    if (AppModel::Settings().Features()->Shop->IsAutohideTroopsEnabled(User().Id, Owner().Stats->RegistrationTime()) ||
        Owner().Effect->IsActiveEffectForCurrentUser(EffectTypeId::UserAutoMoveTroopsBunker))
        return troops.AddTroops(*trained, true);

    const auto group = static_cast<int32_t>(type.TroopsInfo->GroupId);
    const double part = GameData().ConstructionData->GetTroopsMoveToBunkerPercentage(group) / 100;
    // A half rounds to the even number: 50 percent of 5 is 2.5, so 2 hide and 3 stay. The second
    // part is found by subtraction, so both add up to `count`.
    const int64_t hidden = ToInt64(RoundHalfToEven(part * static_cast<double>(count)));
    const auto toBunker = hidden > 0 ? troops.AddTroops(*New<Troops>(type.Id, hidden), true) : nullptr;
    const auto home = count > hidden ? troops.AddSectorTroops(*New<Troops>(type.Id, count - hidden)) : nullptr;
    // A part of zero troops is left null, and `Sum` takes references, so it is called only when
    // both exist.
    return toBunker && home ? TroopsAddUndoState::Sum(*toBunker, *home) : toBunker ? toBunker : home;
}

Ref<TroopsAddUndoState> TroopsFactoryWrapper::ClaimOrder(int64_t orderId, int64_t& addedCount) {
    const auto orders = Orders();
    const auto order = orders.FirstOrDefault([&](const auto& each) { return each->Id == orderId; });
    if (!order) throw ClientLogicException(ErrorCode::Generic_ObjectNotFound, "Order not found");
    const int64_t built = order->TotalCount - order->PendingCount;
    // Both checks come before any change, so an order that fails them stays as it was.
    if (built <= 0) throw ClientLogicException(ErrorCode::Generic_ObjectNotFound, "Completed troops not found");
    const auto type = order->ConstructibleType();
    auto undo = AddTroops(*type, built);
    // `PendingCount` stays, so nothing is claimed twice: 10 in total with 4 pending gives 6, then
    // 4 in total with 4 pending gives 0 and throws.
    order->TotalCount -= built;
    if (order->TotalCount == 0) GameData().TroopsData->TroopsFactory->Orders.Remove(order);
    TellTroopsBuilt(*type, built);
    OnTroopsOrderChanged.Enqueue(order);
    addedCount = built;
    return undo;
}

Ref<TroopsOrder> TroopsFactoryWrapper::StartNextOrder(int32_t groupId) {
    auto order = GetFirstNotStartedOrder(groupId);
    // An order already in training is passed over, not treated as an obstacle, so call this only
    // when the queue is free; otherwise two orders would run at once.
    if (order) GameData().ConstructionData->SetConstructionPeriod(*order, GameData().NormalizationTime, false, 0);
    return order;
}

void TroopsFactoryWrapper::TellTroopsBuilt(const SceneObjectType& type, int64_t count) {
    Owner().Stats->TroopsBuilt(type, count);
    auto& user = *UserEditGuard::Current();
    QuestCompletionByTroops::TryComplete(user, type.Id, count);
    const auto deed = New<ComplexSource>();
    deed->TroopsTypeId = type.Id;
    deed->Count = count;
    QuestCompletionPeriodic::TryComplete(user, PeriodicQuestPrototypeId::TrainTroops, deed);
}

}
