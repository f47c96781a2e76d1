#pragma once

#include <cstdint>
#include <optional>

#include "base/List.h"
#include "base/TimeSpan.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class SceneObjectType;
class TroopsAddUndoState;
class TroopsOrder;

class TroopsFactoryWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<Ref<TroopsOrder>> OnTroopsOrderChanged{"TroopsFactory.OnTroopsOrderChanged"};

    /// Of all queues, as it is now. Never absent.
    List<Ref<TroopsOrder>> Orders() const;
    /// The queue that an order waits in: the group of its type, or an additional one of troops of the future.
    static int32_t GetGroupId(const TroopsOrder& order);
    // Null when there is none.
    Ref<TroopsOrder> GetFirstOrder(int32_t groupId) const;
    Ref<TroopsOrder> GetFirstNotStartedOrder(int32_t groupId) const;
    /// Until the last one is trained; absent when that isn't known.
    std::optional<TimeSpan> GetOrderTotalTimeLeft(const Ref<TroopsOrder>& order, bool includeWaiting) const;
    /// Those in training.
    List<Ref<TroopsOrder>> GetOrdersInProgress() const;
};

class TroopsFactoryWrapper : public TroopsFactoryWrapperReadOnly {
public:
    using TroopsFactoryWrapperReadOnly::TroopsFactoryWrapperReadOnly;

    /// For statistics and quests.
    void TellTroopsBuilt(const SceneObjectType& type, int64_t count);
    /// Puts trained troops where they belong. Gives what to undo it with.
    Ref<TroopsAddUndoState> AddTroops(const SceneObjectType& type, int64_t count);

    // Only where trained troops wait in their order until the player claims them.
    /// Tells how many there were. Throws for an order without any.
    Ref<TroopsAddUndoState> ClaimOrder(int64_t orderId, int64_t& addedCount);
    /// Gives the order that is in training from now on, or null.
    Ref<TroopsOrder> StartNextOrder(int32_t groupId);
};

}
