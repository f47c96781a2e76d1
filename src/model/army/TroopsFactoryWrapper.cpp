#include "model/army/TroopsFactoryWrapper.h"

#include "base/Number.h"
#include "model/army/Troops.h"
#include "model/army/TroopsAddUndoState.h"
#include "model/army/TroopsFactory.h"
#include "model/army/TroopsTypeId.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/UserTroopsData.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectWrapper.h"
#include "model/player/Buyable.h"
#include "model/player/BuyingWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/SceneObject.h"
#include "model/player/StatsWrapper.h"
#include "model/player/User.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"
#include "model/quests/ComplexSource.h"
#include "model/quests/PeriodicQuestData.h"
#include "model/quests/QuestCompletion.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"

namespace vantrel {

List<Ref<TroopsOrder>> TroopsFactoryWrapper::Orders() const {
    const auto& troops = GameData().TroopsData;
    return troops && troops->TroopsFactory && troops->TroopsFactory->Orders ? troops->TroopsFactory->Orders
                                                                            : List<Ref<TroopsOrder>>::New();
}

List<Ref<TroopsOrder>> TroopsFactoryWrapper::CompletedOrders() const {
    const auto& troops = GameData().TroopsData;
    const auto orders = troops && troops->TroopsFactory ? troops->TroopsFactory->CompletedOrders : nullptr;
    return orders.IsNullOrEmpty() ? nullptr : orders;
}

int32_t TroopsFactoryWrapper::GetAmountOrders() const {
    const auto completed = CompletedOrders();
    return Orders().Count() + (completed ? completed.Count() : 0);
}

int32_t TroopsFactoryWrapper::GetGroupId(const SceneObjectType& type, std::optional<int32_t> additionalQueueIndex) {
    return additionalQueueIndex && type.TroopsInfo->IsFutureTroop()
               ? static_cast<int32_t>(TroopsGroupId::AdditionalOrders_Start) + *additionalQueueIndex
               : static_cast<int32_t>(type.TroopsInfo->GroupId);
}

int32_t TroopsFactoryWrapper::GetGroupId(const TroopsOrder& order) {
    return GetGroupId(*order.ConstructibleType(), order.AdditionalQueueIndex);
}

/// Returns a condition for functions like `List::Where`. A training order meets the condition if it is in the queue
/// `groupId` and `test` returns true for it. Orders for unknown types of troops never meet it.
template <class Test>
static auto InGroup(int32_t groupId, Test test) {
    return [=](const Ref<TroopsOrder>& order) {
        const auto type = order->ConstructibleType();
        return type && type->TroopsInfo && TroopsFactoryWrapper::GetGroupId(*order) == groupId && test(*order);
    };
}
static auto InGroup(int32_t groupId) {
    return InGroup(groupId, [](const TroopsOrder&) { return true; });
}

static bool IsPending(const TroopsOrder& order) { return order.PendingCount > 0; }
static bool IsComplete(const TroopsOrder& order) { return order.PendingCount == 0; }
static bool IsStarted(const TroopsOrder& order) {
    return order.ConstructionInfo && order.ConstructionInfo->ConstructionFinishTime;
}

Ref<TroopsOrder> TroopsFactoryWrapper::GetOrder(int64_t id) const {
    return Orders().FirstOrDefault([&](const auto& order) { return order->Id == id; });
}
Ref<TroopsOrder> TroopsFactoryWrapper::GetFirstOrder(int32_t groupId) const {
    return Orders().FirstOrDefault(InGroup(groupId));
}
Ref<TroopsOrder> TroopsFactoryWrapper::GetLastOrder(int32_t groupId) const {
    return Orders().LastOrDefault(InGroup(groupId));
}
Ref<TroopsOrder> TroopsFactoryWrapper::GetFirstNotStartedOrder(int32_t groupId) const {
    return Orders().FirstOrDefault(
        InGroup(groupId, [](const TroopsOrder& order) { return IsPending(order) && !IsStarted(order); }));
}
Ref<TroopsOrder> TroopsFactoryWrapper::GetFirstUntrainedOrder(int32_t groupId) const {
    return Orders().FirstOrDefault(InGroup(groupId, IsPending));
}
Ref<TroopsOrder> TroopsFactoryWrapper::GetOrderWithReadyTroopsPack(int32_t groupId) const {
    return Orders().FirstOrDefault(
        InGroup(groupId, [](const TroopsOrder& order) { return order.PendingCount != order.TotalCount; }));
}

Ref<TroopsOrder> TroopsFactoryWrapper::GetCompleteOrder(int32_t groupId) const {
    if (MustClaimTroops()) return Orders().FirstOrDefault(InGroup(groupId, IsComplete));
    const auto completed = CompletedOrders();
    return completed ? completed.FirstOrDefault(InGroup(groupId)) : nullptr;
}

Ref<TroopsOrder> TroopsFactoryWrapper::GetCurrentOrder(int32_t groupId) const {
    auto order = GetCompleteOrder(groupId);
    return order ? order : GetFirstOrder(groupId);
}

List<Ref<TroopsOrder>> TroopsFactoryWrapper::GetOrders(int32_t groupId) const {
    const bool withComplete = !MustClaimTroops();
    return Orders().Where(
        InGroup(groupId, [=](const TroopsOrder& order) { return withComplete || !IsComplete(order); }));
}

List<Ref<TroopsOrder>> TroopsFactoryWrapper::GetAllOrders(int32_t groupId) const {
    auto orders = Orders().Where(InGroup(groupId));
    if (const auto completed = CompletedOrders()) orders.AddRange(completed.Where(InGroup(groupId)));
    return orders;
}

List<Ref<TroopsOrder>> TroopsFactoryWrapper::GetOrdersInProgress() const {
    return Orders().Where(
        [](const auto& order) { return order->ConstructionInfo && order->ConstructionInfo->ConstructionStartTime; });
}

bool TroopsFactoryWrapper::StartedOrderExist(int32_t groupId) const {
    return Orders().Any(InGroup(groupId, IsStarted));
}
bool TroopsFactoryWrapper::CompletedOrderExist(int32_t groupId) const {
    return Orders().Any(
        InGroup(groupId, [](const TroopsOrder& order) { return IsComplete(order) && !IsStarted(order); }));
}

/// Returns true if an order for troops of this group is completely trained, and waits until the player claims the
/// troops.
bool TroopsFactoryWrapper::IsOrderCompleted(int32_t groupId) const {
    if (MustClaimTroops()) return GetCompleteOrder(groupId) != nullptr;
    const auto completed = CompletedOrders();
    // Each group of troops has a main queue, whose id is the id of the group. Some troops can also be trained in
    // additional queues with other ids. This function counts a finished order from an additional queue for the main
    // queue of its troops. So compare the group of the troops, not the id of the queue.
    return completed && completed.Any([&](const auto& order) {
        const auto type = order->ConstructibleType();
        return type && type->TroopsInfo && static_cast<int32_t>(type->TroopsInfo->GroupId) == groupId;
    });
}

/// Some types have misleading names: `AirUnit1`, for example, is the basic type of `Infantry2`.
Ref<const SceneObjectType> TroopsFactoryWrapper::GetTrooperType(int32_t groupId) {
    const auto getType = [](TroopsTypeId typeId) { return StaticData::GetObjectType(static_cast<int32_t>(typeId)); };
    switch (static_cast<TroopsGroupId>(groupId)) {
    case TroopsGroupId::Infantry: return getType(TroopsTypeId::InfantryUnit1);
    case TroopsGroupId::Infantry2: return getType(TroopsTypeId::AirUnit1);
    case TroopsGroupId::Artillery: return getType(TroopsTypeId::ArtilleryUnit1);
    case TroopsGroupId::Armoured: return getType(TroopsTypeId::ArmouredUnit1);
    case TroopsGroupId::Aerospace: return getType(TroopsTypeId::AirUnit5);
    case TroopsGroupId::Traps: return getType(TroopsTypeId::UniversalTrap1);
    default: return nullptr;
    }
}

bool TroopsFactoryWrapper::IsOrderEnabled(int32_t groupId) const {
    const auto type = GetTrooperType(groupId);
    const auto object = type ? Owner().Buying().GetBuyingObject(type) : nullptr;
    return object && object->Buyable().MissingObjects.IsNullOrEmpty();
}

List<Ref<const SceneObjectType>> TroopsFactoryWrapper::GetMissingObjects(int32_t groupId) const {
    const auto type = GetTrooperType(groupId);
    const auto object = type ? Owner().Buying().GetBuyingObject(type) : nullptr;
    const auto missing = object ? object->Buyable().MissingObjects : nullptr;
    if (missing.IsNullOrEmpty()) return nullptr;
    return missing.Select([](const auto& required) { return StaticData::GetObjectType(required->TypeId); });
}

TimeSpan TroopsFactoryWrapper::GetTrainingTime(TroopsOrder& order) const {
    return TimeSpan(GameData().ConstructionData->GetConstructionTicks(order));
}

std::optional<TimeSpan> TroopsFactoryWrapper::GetOrderTotalTimeLeft(const Ref<TroopsOrder>& order,
                                                                    bool includeWaiting) const {
    if (!order) return std::nullopt;
    const auto remainingTime = order->ConstructionInfo->LeftTime();
    // If this setting is on, `ConstructionInfo` contains the times of the whole order. Otherwise it only contains the
    // times of the unit that is being trained. Don't confuse this setting with `ClaimedTroopsOrders2Enabled`, which
    // says whether the player must claim trained troops.
    if (Features()->Shop->ClaimedTroopsOrdersEnabled && (remainingTime || !includeWaiting)) return remainingTime;
    if (!order->ConstructibleType()) return std::nullopt;
    // The units are trained one after another, so add the training times of the units that still wait.
    const int64_t waitingCount = order->PendingCount - (remainingTime ? 1 : 0);
    return TimeSpan(GetTrainingTime(*order).Ticks() * waitingCount) + remainingTime.value_or(TimeSpan());
}

TimeSpan TroopsFactoryWrapper::GetGroupQueueTime(int32_t groupId) const {
    return GetOrders(groupId).Sum(
        [&](const auto& order) { return GetOrderTotalTimeLeft(order, /*includeWaiting=*/false).value_or(TimeSpan()); });
}

/// Returns the order whose training ends first. Returns null if there are no orders.
Ref<TroopsOrder> TroopsFactoryWrapper::GetOrderWithMinimalTotalTimeLeft(const List<Ref<TroopsOrder>>& orders) const {
    if (orders.IsNullOrEmpty()) return nullptr;
    return orders.FindMin([&](const auto& order) {
        return GetOrderTotalTimeLeft(order, /*includeWaiting=*/false).value_or(TimeSpan::MaxValue());
    });
}

std::optional<DateTime> TroopsFactoryWrapper::GetOrderTotalStartTime(const Ref<TroopsOrder>& order) const {
    const auto remainingTime = order ? order->ConstructionInfo->LeftTime() : std::nullopt;
    if (!remainingTime) return std::nullopt;
    // If this setting is on, `ConstructionInfo` contains the times of the whole order. Otherwise it only contains the
    // times of the unit that is being trained.
    if (Features()->Shop->ClaimedTroopsOrdersEnabled) return order->ConstructionInfo->ConstructionStartTime;
    if (!order->ConstructibleType()) return std::nullopt;
    // Units are trained one after another. So take the start of the current unit, and subtract the time for the units
    // that are already finished.
    const auto trainingTime = GetTrainingTime(*order);
    const TimeSpan finishedUnitsTime(trainingTime.Ticks() * (order->TotalCount - order->PendingCount));
    // If the start of the current unit isn't stored, calculate it from the remaining time. The result isn't exact if
    // this unit has another training time than the next ones. For example, the first troops of a new player are trained
    // faster.
    const auto currentUnitStart = order->ConstructionInfo->ConstructionStartTime.value_or(
        GameData().NormalizationTime - trainingTime + *remainingTime);
    return currentUnitStart - finishedUnitsTime;
}

/// Returns how much of an order is trained, in percent. Returns null if the order isn't in training.
std::optional<int32_t> TroopsFactoryWrapper::GetOrderTotalProgress(const Ref<TroopsOrder>& order) const {
    // If this setting is on, `ConstructionInfo` contains the times of the whole order.
    if (order && Features()->Shop->ClaimedTroopsOrdersEnabled) return order->ConstructionInfo->Progress();
    const auto start = GetOrderTotalStartTime(order);
    const auto remainingTime = GetOrderTotalTimeLeft(order, /*includeWaiting=*/false);
    if (!start || !remainingTime) return std::nullopt;
    const TimeSpan totalTime = GameData().NormalizationTime + *remainingTime - *start;
    return ToInt32((1 - remainingTime->TotalSeconds() / totalTime.TotalSeconds()) * 100);
}

/// Traps go to their own storage. If the player has a bunker, some or all of the other troops go there, because they
/// are safe from attacks in the bunker.
Ref<TroopsAddUndoState> TroopsFactoryWrapper::AddTroops(const SceneObjectType& type, int64_t count) {
    auto& data = *GameData().TroopsData;
    const auto trained = New<Troops>(type.Id, count);
    Owner().Troops().OnTroopsChanged.Enqueue();
    if (type.TroopsInfo->IsTrap()) {
        if (!data.TrapsStorage) data.TrapsStorage = New<Troops>();
        data.TrapsStorage->AddTroops(*trained);
        return New<TroopsAddUndoState>(/*toSector=*/nullptr, /*toBunker=*/nullptr, /*toMissile=*/nullptr, trained);
    }
    if (!Owner().Sector().HasActiveBunker()) {
        if (!data.Troops) data.Troops = New<Troops>();
        data.Troops->AddTroops(*trained);
        return New<TroopsAddUndoState>(trained, /*toBunker=*/nullptr, /*toMissile=*/nullptr, /*toTraps=*/nullptr);
    }
    auto& troops = Owner().Troops();
    // The server's settings or an effect can send all new troops to the bunker.
    if (Features()->Shop->IsAutohideTroopsEnabled(User().Id, Owner().Stats().RegistrationTime()) ||
        Owner().Effect().IsActiveEffectForCurrentUser(EffectTypeId::UserAutoMoveTroopsBunker))
        return troops.AddTroops(*trained, /*bunkerAllowed=*/true);
    return AddPartlyHidden(type, count);
}

/// Sends some of the new troops to the bunker, and the others to the base. The player's buildings determine the
/// percentage that goes to the bunker. Each group of troops has its own percentage.
Ref<TroopsAddUndoState> TroopsFactoryWrapper::AddPartlyHidden(const SceneObjectType& type, int64_t count) {
    auto& troops = Owner().Troops();
    const auto groupId = static_cast<int32_t>(type.TroopsInfo->GroupId);
    const double hiddenPart = GameData().ConstructionData->GetTroopsMoveToBunkerPercentage(groupId) / 100;
    const int64_t hiddenCount = ToInt64(RoundHalfToEven(hiddenPart * static_cast<double>(count)));
    const auto toBunker =
        hiddenCount > 0 ? troops.AddTroops(*New<Troops>(type.Id, hiddenCount), /*bunkerAllowed=*/true) : nullptr;
    const auto toBase =
        count > hiddenCount ? troops.AddSectorTroops(*New<Troops>(type.Id, count - hiddenCount)) : nullptr;
    if (toBunker && toBase) return TroopsAddUndoState::Sum(*toBunker, *toBase);
    return toBunker ? toBunker : toBase;
}

void TroopsFactoryWrapper::ReportTrainedTroops(const SceneObjectType& type, int64_t count) {
    Owner().Stats().TroopsBuilt(type, count);
    auto& user = *UserEditGuard::Current();
    QuestCompletionByTroops::TryComplete(user, type.Id, count);
    const auto questSource = New<ComplexSource>();
    questSource->TroopsTypeId = type.Id;
    questSource->Count = count;
    QuestCompletionPeriodic::TryComplete(user, PeriodicQuestPrototypeId::TrainTroops, questSource);
}

}
