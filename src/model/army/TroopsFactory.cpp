#include "model/army/TroopsFactory.h"

#include "base/Register.h"
#include "model/army/TroopsFactoryWrapper.h"
#include "model/army/TroopsWrapper.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/FindNextDue.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

VANTREL_TYPE(TroopsOrder, Object,
    FIELD(Id, "i"),
    FIELD(ConstructionInfo, "c"),
    FIELD(TypeId, "k"),
    FIELD(TotalCount, "t"),
    FIELD(PendingCount, "p"),
    FIELD(FinishAll, "f"),
    FIELD(BoostTime, "b"),
    FIELD(BoostNormalizationTime, "n"),
    FIELD(AdditionalQueueIndex, "q"))

VANTREL_TYPE(TroopsFactory, Object,
    FIELD(LastOrderId, "i"),
    FIELD(Orders, "o"),
    FIELD(CompletedOrders, "c"))

TroopsOrder::TroopsOrder(int64_t id, int32_t typeId, int64_t count, std::optional<int32_t> additionalQueueIndex)
    : Id(id),
      ConstructionInfo(New<ConstructionObjInfo>()),
      TypeId(typeId),
      TotalCount(count),
      PendingCount(count),
      AdditionalQueueIndex(additionalQueueIndex) {}

Ref<const SceneObjectType> TroopsOrder::ConstructibleType() const { return StaticData::GetObjectType(TypeId); }

/// Updates the order from a newer version that the server has sent. Notifies the screens if the number of troops has
/// changed.
void TroopsOrder::Update(UserEditGuard& user, const Ref<TroopsOrder>& other) {
    const bool hasChanged =
        TotalCount != other->TotalCount || FinishAll != other->FinishAll || PendingCount != other->PendingCount;
    // CopyMembers() replaces `ConstructionInfo` by a new object, but other objects may still refer to the old one. So
    // update the old object, and put it back afterwards.
    auto construction = ConstructionInfo;
    UpdatableUtils::Update(user, construction, other->ConstructionInfo);
    UpdatableUtils::CopyMembers(*this, *other);
    ConstructionInfo = construction;
    if (hasChanged) user.Troops().Factory().OnTroopsOrderChanged.Enqueue(this);
}

/// Updates the training orders from a newer version that the server has sent. Notifies the screens about orders that
/// were added or removed.
void TroopsFactory::Update(UserEditGuard& user, const Ref<TroopsFactory>& other) {
    const auto onChanged = [](UserEditGuard& user, const Ref<TroopsOrder>& order) {
        user.Troops().Factory().OnTroopsOrderChanged.Enqueue(order);
    };
    LastOrderId = other->LastOrderId;
    UpdatableUtils::UpdateAll(user, Orders, other->Orders, &TroopsOrder::Id, onChanged, onChanged);
    UpdatableUtils::UpdateAll(user, CompletedOrders, other->CompletedOrders, &TroopsOrder::Id);
}

Ref<TroopsOrder> TroopsFactory::GetNextFinishedOrder(const UserEditGuard& user, DateTime& time) const {
    return FindNextDueAndTime(
        user, Orders,
        [](const TroopsOrder& order) {
            // If the player has used an item, this is the next event of the order, because the item changes the end of
            // the training.
            const bool hasUsedItem = order.BoostNormalizationTime.has_value();
            if (hasUsedItem || !order.ConstructionInfo) return order.BoostNormalizationTime;
            return order.ConstructionInfo->ConstructionFinishTime;
        },
        time);
}

}
