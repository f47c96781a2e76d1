#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/List.h"
#include "base/TimeSpan.h"
#include "model/player/INormalizable.h"

namespace vantrel {

class ConstructionObjInfo;
class UserEditGuard;

/// An order to train troops. `PendingCount` troops are still to be trained. The others are ready and wait to be
/// claimed.
class TroopsOrder : public Implements<Object, INConstructible> {
    VANTREL_OBJECT(TroopsOrder)
    int64_t Id = 0;
    /// The start and the end of the training that is in progress. Contains no times while the order waits in the queue.
    Ref<ConstructionObjInfo> ConstructionInfo;
    int32_t TypeId = 0;
    int64_t TotalCount = 0;
    int64_t PendingCount = 0;
    bool FinishAll = false;  // true if the current step trains all pending troops
    std::optional<TimeSpan> BoostTime;  // time from boosts that wasn't applied yet
    std::optional<DateTime> BoostNormalizationTime;  // the moment at which `BoostTime` is applied
    std::optional<int32_t> AdditionalQueueIndex;

    TroopsOrder() = default;
    TroopsOrder(int64_t id, int32_t typeId, int64_t count, std::optional<int32_t> additionalQueueIndex);

    void Update(UserEditGuard& user, const Ref<TroopsOrder>& other);

    Ref<const SceneObjectType> ConstructibleType() const override;
    Ref<ConstructionObjInfo>& Construction() override { return ConstructionInfo; }
};

class TroopsFactory : public Object {
    VANTREL_OBJECT(TroopsFactory)
    int64_t LastOrderId = 0;  // id of the newest order
    List<Ref<TroopsOrder>> Orders;  // orders of all queues
    List<Ref<TroopsOrder>> CompletedOrders;  // only the server fills this list

    void Update(UserEditGuard& user, const Ref<TroopsFactory>& other);
    /// Returns the order whose training is the first to end, or to be shortened by an item. Sets `time` to the moment
    /// when this happens. Returns null if nothing happens at `time` or earlier.
    Ref<TroopsOrder> GetNextFinishedOrder(const UserEditGuard& user, DateTime& time) const;
};

}
