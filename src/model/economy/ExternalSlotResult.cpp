/*
 * Registers the outpost battle result under one-letter keys, where "s" holds the screws and "i"
 * the slot id.
 */
#include "model/economy/ExternalSlotResult.h"

#include "base/Register.h"
#include "model/army/Troops.h"
#include "model/economy/StaticExternalSlotsData.h"

namespace vantrel {

VANTREL_TYPE(ExternalSlotResult, Object,
    FIELD(SlotId, "i"),
    FIELD(BuildingTypeId, "b"),
    FIELD(Level, "l"),
    FIELD(ScrewsForDestruction, "s"),
    FIELD(TroopsInSlot, "t"))

}
