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

/// Troops in training. `TotalCount` less `PendingCount` of them are ready and wait to be claimed.
class TroopsOrder : public Implements<Object, INConstructible> {
    VANTREL_OBJECT(TroopsOrder)
    int64_t Id = 0;
    Ref<ConstructionObjInfo> ConstructionInfo;  // of the step in training; without times while it waits
    int32_t TypeId = 0;
    int64_t TotalCount = 0;
    int64_t PendingCount = 0;
    bool FinishAll = false;  // the step trains all that are pending
    std::optional<TimeSpan> BoostTime;  // still to be spent
    std::optional<DateTime> BoostNormalizationTime;  // when it is
    std::optional<int32_t> AdditionalQueueIndex;

    TroopsOrder() = default;
    TroopsOrder(int64_t id, int32_t typeId, int64_t count, std::optional<int32_t> additionalQueueIndex);

    void Update(UserEditGuard& user, const Ref<TroopsOrder>& other);
    /// The device won't tell of its end.
    void CancelReminder() const;

    Ref<const SceneObjectType> ConstructibleType() const override;
    Ref<ConstructionObjInfo>& Construction() override { return ConstructionInfo; }
};

class TroopsFactory : public Object {
    VANTREL_OBJECT(TroopsFactory)
    int64_t NextOrderId = 0;  // the last one given out
    List<Ref<TroopsOrder>> Orders;  // of all queues
    List<Ref<TroopsOrder>> CompletedOrders;  // filled by the server only

    void Update(UserEditGuard& user, const Ref<TroopsFactory>& other);
    /// See `FindNextDue`.
    Ref<TroopsOrder> GetNextFinishedOrder(const UserEditGuard& user, DateTime& time) const;
};

}
