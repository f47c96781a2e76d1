/*
 * Registers the building slots with their sizes and extension prices, and indexes the slots by id.
 * Cache() must run again after Slots is replaced, or the index keeps the old entries.
 */
#include "model/config/StaticSlotData.h"

#include "base/Register.h"
#include "model/config/BuildingKinds.h"
#include "model/economy/FutureCityIds.h"
#include "model/player/Resources.h"

namespace vantrel {

VANTREL_TYPE(SlotInfo, Object,
    FIELD(X, "x"),
    FIELD(Y, "y"),
    FIELD(Id, "i"),
    FIELD(KindId, "k"),
    FIELD(IsMirrored, "m"),
    FIELD(IsHidden, "h"),
    FIELD(Layer, "z"))

VANTREL_TYPE(SlotSize, Object,
    FIELD(Width, "w"),
    FIELD(Height, "h"))

VANTREL_TYPE(SlotExtensionPrice, Object,
    FIELD(Friends, "f"),
    FIELD(Resources, "g"))

VANTREL_TYPE(StaticSlotData, Object,
    FIELD(Slots, "s"),
    FIELD(SlotSizes, "z"))

void StaticSlotData::Cache() { _slotById = Slots.ToDictionary(&SlotInfo::Id); }

// Reads Slots directly, so it works before Cache() too. A kind without slots gives an empty list.
List<Ref<const SlotInfo>> StaticSlotData::GetSlots(SlotKindId slotKindId) const {
    return Slots.Where([slotKindId](const auto& slot) { return slot->KindId == slotKindId; });
}

}
