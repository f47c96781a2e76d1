#include <algorithm>
#include <limits>

#include "base/Exception.h"
#include "core/AppModel.h"
#include "model/army/TroopsAddUndoState.h"
#include "model/army/TroopsFactory.h"
#include "model/army/TroopsFactoryWrapper.h"
#include "model/army/TroopsTypeId.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/UserTroopsData.h"
#include "model/commands/RequestResponseManager.h"
#include "model/config/SceneObjectType.h"
#include "model/player/ConstructionData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "model/settings/ShopSettings.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

bool TroopsFactoryWrapper::MustClaimTroops() { return Features()->Shop->ClaimedTroopsOrders2Enabled; }

/// Returns the maximum number of troops in a training order if trained troops join the army at once. Stronger troops
/// have smaller orders.
static int64_t GetMaxOrderSize(const SceneObjectType& type) {
    switch (static_cast<TroopsTypeId>(type.Id)) {
    case TroopsTypeId::SpecialForcesInfantryUnit1:
    case TroopsTypeId::SpecialForcesInfantryUnit2:
    case TroopsTypeId::SpecialForcesInfantryUnit1Gold:
    case TroopsTypeId::SpecialForcesInfantryUnit2Gold:
    case TroopsTypeId::SpecialForcesInfantryUnit1Mutant:
    case TroopsTypeId::SpecialForcesInfantryUnit2Mutant: return 50;
    case TroopsTypeId::SpecialForcesInfantryUnit3:
    case TroopsTypeId::SpecialForcesInfantryUnit3Gold:
    case TroopsTypeId::SpecialForcesInfantryUnit3Mutant: return 25;
    case TroopsTypeId::SpecialForcesInfantryUnit4:
    case TroopsTypeId::SpecialForcesInfantryUnit4Gold:
    case TroopsTypeId::SpecialForcesInfantryUnit4Mutant: return 10;
    case TroopsTypeId::IncubatorUnit4:
    case TroopsTypeId::IncubatorUnit4Gold: return 8;
    default: break;
    }
    switch (type.TroopsInfo->GroupId) {
    case TroopsGroupId::Infantry:
    case TroopsGroupId::Infantry2: return 100;
    case TroopsGroupId::Armoured:
    case TroopsGroupId::Armoured2: return 25;
    case TroopsGroupId::Aerospace:
    case TroopsGroupId::Aerospace2: return type.TroopsInfo->KindId == TroopsKindId::Recon ? 25 : 5;
    case TroopsGroupId::Artillery:
    case TroopsGroupId::Artillery2:
    case TroopsGroupId::FutureInfantry:
    case TroopsGroupId::FutureArmoured:
    case TroopsGroupId::FutureArtillery:
    case TroopsGroupId::FutureAerospace: return 10;
    default: return std::numeric_limits<int64_t>::max();
    }
}

/// Returns the maximum number of troops in a training order if the player must claim trained troops. Throws if the
/// player can't train such troops yet.
static int64_t GetMaxPackSize(const ConstructionData& data, const TroopsTypeInfo& troops) {
    const auto& limits = data.TroopsQueueCountLimit;
    int64_t size = 0;
    if (troops.IsTrap())
        size = Features()->Unit->SectorTrapsPackLimit;
    else if (limits)
        size = limits.GetValueOrDefault(static_cast<int32_t>(troops.GroupId));
    if (size < 1) throw InvalidOperationException("Max size should be bigger than zero");
    return size;
}

namespace {

/// Describes where new troops are added: to an existing training order or to a new one.
struct OrderPlace {
    int64_t Limit;           // maximum size of an order
    Ref<TroopsOrder> Order;  // existing order that has room, or null
    bool CanStart;           // true if the training of a new order can start at once
};

}

static OrderPlace FindPlaceInQueue(const TroopsFactoryWrapper& factory, const SceneObjectType& type, int32_t groupId) {
    const int64_t limit = GetMaxOrderSize(type);
    const auto last = factory.GetLastOrder(groupId);
    return {limit, last && last->TypeId == type.Id && last->TotalCount < limit ? last : nullptr, !last};
}

/// Finds the order to which new troops are added if the player must claim trained troops. The order must contain troops
/// of the same type, have room for more, and still have untrained troops. For traps, any order of this kind is
/// suitable. For other troops, only the current order of their queue is: the first one that still has untrained troops.
static OrderPlace FindPlaceInPacks(const TroopsFactoryWrapper& factory, const SceneObjectType& type, int32_t groupId,
                                   int64_t limit) {
    const auto hasRoom = [&](const Ref<TroopsOrder>& order) {
        return order->PendingCount > 0 && order->TypeId == type.Id && order->TotalCount < limit;
    };
    const auto current = factory.GetFirstUntrainedOrder(groupId);
    Ref<TroopsOrder> order;
    if (type.TroopsInfo->IsTrap())
        order = factory.Orders().FirstOrDefault(hasRoom);
    else if (current && hasRoom(current))
        order = current;
    // A new order must wait while another order of the queue is in training, or is complete but not claimed yet.
    const bool canStart = !factory.StartedOrderExist(groupId) && !factory.CompletedOrderExist(groupId);
    return {limit, order, canStart};
}

TroopsFactory& TroopsFactoryWrapper::Factory() {
    auto& factory = GameData().TroopsData->TroopsFactory;
    if (!factory) factory = New<TroopsFactory>();
    if (!factory->Orders) factory->Orders = List<Ref<TroopsOrder>>::New();
    return *factory;
}

Action<UserEditGuard&> TroopsFactoryWrapper::AddOrder(const SceneObjectType& type, int64_t count, DateTime time,
                                                      std::optional<int32_t> additionalQueueIndex, bool& isStarted) {
    const auto& data = *GameData().ConstructionData;
    const int32_t groupId = GetGroupId(type, additionalQueueIndex);
    const auto findPlace = [&] {
        return MustClaimTroops() ? FindPlaceInPacks(*this, type, groupId, GetMaxPackSize(data, *type.TroopsInfo))
                                 : FindPlaceInQueue(*this, type, groupId);
    };
    isStarted = false;
    _lastCounts.Set(type.Id, count);  // screens suggest this number for the next order
    const int64_t lastOrderId = Factory().LastOrderId;
    auto filledOrders = List<std::pair<Ref<TroopsOrder>, int64_t>>::New();
    // Each round adds troops to one order, until all troops have a place.
    for (int64_t addedCount; count > 0; count -= addedCount) {
        auto [limit, order, canStart] = findPlace();
        addedCount = std::min(count, limit - (order ? order->TotalCount : 0));
        if (order) {
            order->TotalCount += addedCount;
            order->PendingCount += addedCount;
        } else {
            order = New<TroopsOrder>(++Factory().LastOrderId, type.Id, addedCount, additionalQueueIndex);
            Factory().Orders.Add(order);
            if (canStart && !isStarted) {
                data.SetConstructionPeriod(*order, time, /*instantly=*/false, /*buildingsCount=*/0);
                isStarted = true;
            }
        }
        filledOrders.Add({order, addedCount});
        OnTroopsOrderChanged.Enqueue(order);
    }
    return [filledOrders, lastOrderId](UserEditGuard& user) {
        auto& factory = user.Troops().Factory();
        for (const auto& [order, addedCount] : filledOrders) factory.RemoveOrder(order, addedCount);
        factory.Factory().LastOrderId = lastOrderId;  // the next order must get the same id as on the server
    };
}

/// Also removes the order if it becomes empty.
void TroopsFactoryWrapper::RemoveOrder(const Ref<TroopsOrder>& order, int64_t count) {
    // If some of the troops are already trained, they can't be removed here. So request the correct state from the
    // server.
    if (count > order->PendingCount) AppModel::ServerRequestResponse().SetFullRefresh();
    const int64_t removedCount = std::min(count, order->PendingCount);
    order->TotalCount -= removedCount;
    order->PendingCount -= removedCount;
    if (order->PendingCount == 0) order->ConstructionInfo->Finish();
    if (order->TotalCount == 0) Factory().Orders.Remove(order);
    OnTroopsOrderChanged.Enqueue(order);
}

/// A beginner's first troopers, dogs and scouts (recon) are trained within seconds, until the flag of their type is
/// false, for example `BuildDogFaster`.
void TroopsFactoryWrapper::MarkFast(const SceneObjectType& type) {
    // If the player must claim trained troops, CountFirstTroops() resets these flags instead, when the troops are
    // trained.
    if (MustClaimTroops()) return;
    auto& data = *GameData().ConstructionData;
    switch (static_cast<TroopsTypeId>(type.Id)) {
    case TroopsTypeId::InfantryUnit1:
    case TroopsTypeId::InfantryUnit1Gold: data.BuildTrooperFaster = false; break;
    case TroopsTypeId::InfantryUnit2:
    case TroopsTypeId::InfantryUnit2Gold: data.BuildDogFaster = false; break;
    case TroopsTypeId::AirUnit1:
    case TroopsTypeId::AirUnit1Gold: data.BuildReconFaster = false; break;
    default: break;
    }
}

Ref<TroopsAddUndoState> TroopsFactoryWrapper::ClaimOrder(int64_t orderId, int64_t& addedCount) {
    const auto order = GetOrder(orderId);
    if (!order) throw ClientLogicException(ErrorCode::Generic_ObjectNotFound, "Order not found");
    const int64_t trainedCount = order->TotalCount - order->PendingCount;
    if (trainedCount <= 0) throw ClientLogicException(ErrorCode::Generic_ObjectNotFound, "Completed troops not found");
    const auto type = order->ConstructibleType();
    auto undo = AddTroops(*type, trainedCount);
    order->TotalCount -= trainedCount;
    if (order->TotalCount == 0) Factory().Orders.Remove(order);
    ReportTrainedTroops(*type, trainedCount);
    OnTroopsOrderChanged.Enqueue(order);
    addedCount = trainedCount;
    return undo;
}

void TroopsFactoryWrapper::UndoClaimOrder(const TroopsAddUndoState& undoState, const Ref<TroopsOrder>& order,
                                          int64_t count) {
    if (order->TotalCount == 0) Factory().Orders.Insert(0, order);
    order->TotalCount += count;
    Owner().Troops().RemoveTroops(undoState);
    OnTroopsOrderChanged.Enqueue(order);
    // Periodic quests have counted the troops, which can't be undone. So request the complete state from the server.
    AppModel::ServerRequestResponse().SetFullRefresh();
}

Ref<TroopsOrder> TroopsFactoryWrapper::StartNextOrder(int32_t groupId) {
    // Only one order of a queue can be in training. Usually none is when this is called, because an order has just
    // ended. But the player can also pay gold to finish an order that is still waiting, while another one is in
    // training.
    if (StartedOrderExist(groupId)) return nullptr;
    auto order = GetFirstNotStartedOrder(groupId);
    if (order)
        GameData().ConstructionData->SetConstructionPeriod(*order, GameData().NormalizationTime, /*instantly=*/false,
                                                           /*buildingsCount=*/0);
    return order;
}

void TroopsFactoryWrapper::UndoStartNextOrder(TroopsOrder& order) { order.ConstructionInfo->Finish(); }

}
