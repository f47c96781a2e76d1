#pragma once

#include <cstdint>
#include <optional>

#include "base/Action.h"
#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/List.h"
#include "base/TimeSpan.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class SceneObjectType;
class TroopsAddUndoState;
class TroopsFactory;
class TroopsOrder;
class UserEditGuard;

/// The training orders for troops. Each group of troops, for example infantry, has its own queue with the id
/// `groupId`. Troops of the future city can also be trained in additional queues. On some servers
/// (`ClaimedTroopsOrders2Enabled`), the player must claim trained troops. Until then, the troops stay in their order,
/// and the next order doesn't start. On other servers, trained troops join the army at once.
class TroopsFactoryWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<Ref<TroopsOrder>> OnTroopsOrderChanged{"TroopsFactory.OnTroopsOrderChanged"};

    /// Returns true if the player must claim trained troops.
    static bool MustClaimTroops();
    /// Returns the current orders of all queues. Never null.
    List<Ref<TroopsOrder>> Orders() const;
    /// Returns the finished orders that the server has moved to a separate list, or null if there are none. The client
    /// never moves orders to this list. If the player must claim trained troops, finished orders stay in Orders()
    /// instead.
    List<Ref<TroopsOrder>> CompletedOrders() const;
    int32_t GetAmountOrders() const;
    static int32_t GetGroupId(const TroopsOrder& order);
    static int32_t GetGroupId(const SceneObjectType& type, std::optional<int32_t> additionalQueueIndex);

    // Searches for training orders. The results are null if there is none.
    Ref<TroopsOrder> GetOrder(int64_t id) const;
    Ref<TroopsOrder> GetFirstOrder(int32_t groupId) const;
    Ref<TroopsOrder> GetLastOrder(int32_t groupId) const;
    Ref<TroopsOrder> GetFirstNotStartedOrder(int32_t groupId) const;
    /// Returns the first order that still has untrained troops.
    Ref<TroopsOrder> GetFirstUntrainedOrder(int32_t groupId) const;
    /// Returns the first order that has trained troops to claim, even if its other troops are still in training.
    Ref<TroopsOrder> GetOrderWithReadyTroopsPack(int32_t groupId) const;
    /// Returns the first order whose troops are all trained.
    Ref<TroopsOrder> GetCompleteOrder(int32_t groupId) const;
    /// Returns the finished training order of this queue. If there is none, returns the first order of the queue, which
    /// is the one in training.
    Ref<TroopsOrder> GetCurrentOrder(int32_t groupId) const;

    /// Returns the orders of a queue, without those that are finished and only wait to be claimed.
    List<Ref<TroopsOrder>> GetOrders(int32_t groupId) const;
    /// Returns all orders of a queue, including finished ones.
    List<Ref<TroopsOrder>> GetAllOrders(int32_t groupId) const;
    List<Ref<TroopsOrder>> GetOrdersInProgress() const;
    bool StartedOrderExist(int32_t groupId) const;
    bool CompletedOrderExist(int32_t groupId) const;
    bool IsOrderCompleted(int32_t groupId) const;
    /// Returns how many troops of this type the player ordered last time in this session, or 0.
    int64_t GetLastCount(int32_t typeId) const { return _lastCounts.GetValueOrDefault(typeId); }

    // Each queue has a basic type of troops, and is locked until the player can train this type. GetTrooperType()
    // returns the basic type. GetMissingObjects() returns what the player still needs for it, or null if nothing is
    // missing.
    static Ref<const SceneObjectType> GetTrooperType(int32_t groupId);
    bool IsOrderEnabled(int32_t groupId) const;
    List<Ref<const SceneObjectType>> GetMissingObjects(int32_t groupId) const;

    /// Returns the time until all troops of the order are trained, or null if it isn't known. For an order that still
    /// waits in the queue, set `includeWaiting` to true. Otherwise the result is null on some servers
    /// (`ClaimedTroopsOrdersEnabled`).
    std::optional<TimeSpan> GetOrderTotalTimeLeft(const Ref<TroopsOrder>& order, bool includeWaiting) const;
    /// Like GetOrderTotalTimeLeft(), but for the first order in this queue.
    std::optional<TimeSpan> GetFirstOrderTotalTimeLeft(int32_t groupId) const {
        return GetOrderTotalTimeLeft(GetFirstOrder(groupId), /*includeWaiting=*/false);
    }
    TimeSpan GetGroupQueueTime(int32_t groupId) const;
    Ref<TroopsOrder> GetOrderWithMinimalTotalTimeLeft(const List<Ref<TroopsOrder>>& orders) const;
    // The start and the progress of an order's whole training. Both are empty if the order isn't in training.
    std::optional<DateTime> GetOrderTotalStartTime(const Ref<TroopsOrder>& order) const;
    std::optional<int32_t> GetOrderTotalProgress(const Ref<TroopsOrder>& order) const;  // in percent

    /// Updates statistics and quests after troops were trained.
    void ReportTrainedTroops(const SceneObjectType& type, int64_t count);
    /// Moves trained troops to the army, the bunker or the store for traps. Returns the data for an undo.
    Ref<TroopsAddUndoState> AddTroops(const SceneObjectType& type, int64_t count);

    // Orders of the player. The code is in `TroopsOrders.cpp`.

    /// Orders troops. Adds them to existing orders that have room, and creates new orders for the rest. Sets
    /// `isStarted` to true if the training of a new order has started. Returns the undo step.
    Action<UserEditGuard&> AddOrder(const SceneObjectType& type, int64_t count, DateTime time,
                                    std::optional<int32_t> additionalQueueIndex, bool& isStarted);
    /// Call this after the player has ordered troops. The first order of some types is trained faster, and this
    /// function ends that bonus.
    void MarkFast(const SceneObjectType& type);

    // Use these functions only if the player must claim trained troops.
    /// Gives the player the trained troops of the order. Sets `addedCount` to their number. Throws if there are none.
    /// Returns what UndoClaimOrder() needs.
    Ref<TroopsAddUndoState> ClaimOrder(int64_t orderId, int64_t& addedCount);
    void UndoClaimOrder(const TroopsAddUndoState& undoState, const Ref<TroopsOrder>& order, int64_t count);
    /// Starts the next order in this queue and returns the order. Returns null if no order is waiting, or if one is
    /// already in training.
    Ref<TroopsOrder> StartNextOrder(int32_t groupId);
    void UndoStartNextOrder(TroopsOrder& order);

private:
    TimeSpan GetTrainingTime(TroopsOrder& order) const;
    /// Returns the factory data with a list of orders. Creates them if they are missing.
    TroopsFactory& Factory();
    Ref<TroopsAddUndoState> AddPartlyHidden(const SceneObjectType& type, int64_t count);
    /// Undoes AddOrder() for one order: removes up to `count` untrained troops. If some of these troops are already
    /// trained, requests the complete state from the server.
    void RemoveOrder(const Ref<TroopsOrder>& order, int64_t count);

    Dictionary<int32_t, int64_t> _lastCounts = Dictionary<int32_t, int64_t>::New();
};

}
