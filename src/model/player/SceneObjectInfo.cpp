/*
 * Gives the fields of the object parts short keys and implements how the parts change. An update
 * takes over the data of another instance, while drawings and positions can also change in place.
 * An item holds only the id of its slot, so the slot itself is looked up on each call.
 */
#include "model/player/SceneObjectInfo.h"

#include "base/Register.h"
#include "model/config/StaticData.h"
#include "model/config/StaticInventoryData.h"
#include "model/economy/FutureCityIds.h"
#include "model/heroes/InventorySlotInfo.h"
#include "model/player/Resources.h"
#include "model/player/UpdatableUtils.h"

namespace vantrel {

// A key is unique only within its type: "s" is `LocalStorage` here, but `SlotId` in `GemObjInfo`.
VANTREL_TYPE(BuildingObjInfo, Object,
    FIELD(Broken, "b"),
    FIELD(LocalStorage, "s"),
    FIELD(LastTimeCollected, "c"))

VANTREL_TYPE(TroopsObjInfo, Object,
    FIELD(Count, "c"),
    FIELD(AdditionalQueueIndex, "q"))

VANTREL_TYPE(TechnologyObjInfo, Object)

VANTREL_TYPE(DefenseCenterTechObjInfo, Object)

VANTREL_TYPE(DrawingObjInfo, Object, FIELD(DrawingParts, "p"))

VANTREL_TYPE(GemObjInfo, Object, FIELD(SlotId, "s"))

VANTREL_TYPE(GraphicsObjInfo, Object,
    FIELD(X, "x"),
    FIELD(Y, "y"),
    FIELD(IsMirrored, "m"),
    FIELD(IsHidden, "h"),
    FIELD(SlotId, "s"),
    FIELD(ShowCompleted, "b"),
    FIELD(Layer, "z"))

VANTREL_TYPE(InventoryItemObjInfo, Object,
    FIELD(IssueTime, "i"),
    FIELD(SlotId, "s"),
    FIELD(Sealed, "e"),
    FIELD(MinUserLevel, "m"),
    FIELD(BaseAttackBonus, "a"),
    FIELD(BaseDefenceBonus, "d"))

void BuildingObjInfo::Update(UserEditGuard&, const Ref<BuildingObjInfo>& other) {
    UpdatableUtils::CopyMembers(*this, *other);
}

void TroopsObjInfo::Update(UserEditGuard&, const Ref<TroopsObjInfo>& other) {
    UpdatableUtils::CopyMembers(*this, *other);
}

int32_t DrawingObjInfo::PartsCollected() const {
    // Counts different parts, not copies, so {2, 0, 1} gives 2.
    return DrawingParts.Count([](int32_t count) { return count > 0; });
}

bool DrawingObjInfo::IsCollected() const {
    return DrawingParts.All([](int32_t count) { return count != 0; });
}

void DrawingObjInfo::Add(int32_t count) {
    // Nothing stops at 0 here, so each part needs a count of at least 1 before `Utilize()`: {2, 1}
    // becomes {1, 0}.
    for (auto& part : DrawingParts) part += count;
}

void DrawingObjInfo::Update(UserEditGuard&, const Ref<DrawingObjInfo>& other) { DrawingParts = other->DrawingParts; }

void GraphicsObjInfo::FlipHorizontal() {
    IsMirrored = !IsMirrored;
    // Queued after the change, so that handlers see the new orientation.
    OnRotationChanged.Enqueue();
}

Ref<const InventorySlotInfo> InventoryItemObjInfo::Slot() const {
    // Tests whether an id is present, so slot 0 is looked up too.
    return SlotId ? StaticData::Current()->InventoryData->GetSlot(*SlotId) : nullptr;
}

}
