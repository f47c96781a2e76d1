#include "model/economy/ExternalSlotResult.h"

#include "base/Register.h"
#include "model/economy/StaticExternalSlotsData.h"
#include "model/sector/Troops.h"

namespace vantrel {

VANTREL_TYPE(ExternalSlotResult, Object, "Assets.Core.Model.Gameplay.Economy.ExternalSlotResult",
    FIELD(SlotId, "i"),
    FIELD(BuildingTypeId, "b"),
    FIELD(Level, "l"),
    FIELD(ScrewsForDestruction, "s"),
    FIELD(TroopsInSlot, "t"))

}
