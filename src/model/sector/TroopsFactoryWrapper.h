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

/// Where troops are trained. Their orders wait in queues, one for each troops group; `groupId` names the queue, also an
/// additional one of troops of the future. Where `ClaimedTroopsOrders2Enabled` is on, trained troops wait in their
/// order until the player claims them, and the queue waits for that; otherwise they join the army at once.
class TroopsFactoryWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<Ref<TroopsOrder>> OnTroopsOrderChanged{"TroopsFactory.OnTroopsOrderChanged"};

    /// Whether trained troops wait for the player.
    static bool AreTroopsClaimed();
    /// Of all queues, as it is now. Never absent.
    List<Ref<TroopsOrder>> Orders() const;
    /// What the server still shows of those that are done; absent for none.
    List<Ref<TroopsOrder>> CompletedOrders() const;
    int32_t GetAmountOrders() const;
    static int32_t GetGroupId(const TroopsOrder& order);
    static int32_t GetGroupId(const SceneObjectType& type, std::optional<int32_t> additionalQueueIndex);

    // Null when there is none.
    Ref<TroopsOrder> GetOrder(int64_t id) const;
    Ref<TroopsOrder> GetFirstOrder(int32_t groupId) const;
    Ref<TroopsOrder> GetLastOrder(int32_t groupId) const;
    Ref<TroopsOrder> GetFirstNotStartedOrder(int32_t groupId) const;
    /// The first one that isn't trained to the end.
    Ref<TroopsOrder> GetLastNotCompletedOrder(int32_t groupId) const;
    /// With troops that can be claimed.
    Ref<TroopsOrder> GetOrderWithReadyTroopsPack(int32_t groupId) const;
    Ref<TroopsOrder> GetCompleteOrder(int32_t groupId) const;
    /// The complete one, or else the first.
    Ref<TroopsOrder> GetCurrentOrder(int32_t groupId) const;

    /// Without those that only wait to be claimed.
    List<Ref<TroopsOrder>> GetOrders(int32_t groupId) const;
    /// With the completed ones.
    List<Ref<TroopsOrder>> GetAllOrders(int32_t groupId) const;
    List<Ref<TroopsOrder>> GetOrdersInProgress() const;
    bool StartedOrderExist(int32_t groupId) const;
    bool CompletedOrderExist(int32_t groupId) const;
    bool IsOrderCompleted(int32_t groupId) const;
    /// How many of them the player has ordered last time since he came; 0 for none.
    int64_t GetLastCount(int32_t typeId) const { return _lastCounts.GetValueOrDefault(typeId); }

    // Whether the player has what the queue's first type of troops requires, and what not; absent for nothing.
    static Ref<const SceneObjectType> GetTrooperType(int32_t groupId);
    bool IsOrderEnabled(int32_t groupId) const;
    List<Ref<const SceneObjectType>> GetMissingObjects(int32_t groupId) const;

    /// Until the last one is trained; absent when that isn't known.
    std::optional<TimeSpan> GetOrderTotalTimeLeft(const Ref<TroopsOrder>& order, bool includeWaiting) const;
    std::optional<TimeSpan> GetFirstOrderTotalTimeLeft(int32_t groupId) const {
        return GetOrderTotalTimeLeft(GetFirstOrder(groupId), false);
    }
    TimeSpan GetGroupQueueTime(int32_t groupId) const;
    Ref<TroopsOrder> GetOrderWithMinimalTotalTimeLeft(const List<Ref<TroopsOrder>>& orders) const;
    // Of an order in training; absent for others.
    std::optional<DateTime> GetOrderTotalStartTime(const Ref<TroopsOrder>& order) const;
    std::optional<int32_t> GetOrderTotalProgress(const Ref<TroopsOrder>& order) const;  // in percent

protected:
    TimeSpan GetTrainingTime(TroopsOrder& order) const;

    Dictionary<int32_t, int64_t> _lastCounts = Dictionary<int32_t, int64_t>::New();
};

class TroopsFactoryWrapper : public TroopsFactoryWrapperReadOnly {
public:
    using TroopsFactoryWrapperReadOnly::TroopsFactoryWrapperReadOnly;

    /// For statistics and quests.
    void TellTroopsBuilt(const SceneObjectType& type, int64_t count);
    /// Puts trained troops where they belong. Gives what to undo it with.
    Ref<TroopsAddUndoState> AddTroops(const SceneObjectType& type, int64_t count);

    // What the player orders, in `TroopsOrders.cpp`.

    /// Fills up an order that has room, then makes new ones; `isStarted` tells whether one of these is in training from
    /// now on. Gives how to take it back.
    Action<UserEditGuard&> AddOrder(const SceneObjectType& type, int64_t count, DateTime time,
                                    std::optional<int32_t> additionalQueueIndex, bool& isStarted);
    /// Only the first troops of some types are trained faster.
    void MarkFast(const SceneObjectType& type);

    // Only where trained troops wait in their order until the player claims them.
    /// Tells how many there were. Throws for an order without any.
    Ref<TroopsAddUndoState> ClaimOrder(int64_t orderId, int64_t& addedCount);
    void UndoClaimOrder(const TroopsAddUndoState& undoState, const Ref<TroopsOrder>& order, int64_t count);
    /// Gives the order that is in training from now on, or null.
    Ref<TroopsOrder> StartNextOrder(int32_t groupId);
    void UndoStartNextOrder(TroopsOrder& order);

private:
    /// With its list of orders.
    TroopsFactory& Factory();
    /// Takes troops back that weren't trained yet. The others are left to the server, whose state is asked for.
    void RemoveOrder(const Ref<TroopsOrder>& order, int64_t count);
};

}
