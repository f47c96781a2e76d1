/*
 * Registers the limits and slot prices for artifacts, and separately the click counts for
 * drawings.
 */
#include "model/config/StaticArtifactData.h"

#include "base/Register.h"

namespace vantrel {

// "t" is the size of the temporary storage and "ts" its lifetime in days, so mixing them up would
// swap a count with a duration.
VANTREL_TYPE(StaticArtifactData, Object,
    FIELD(ActiveArtifactsNumberByKind, "n"),
    FIELD(MaxTemporaryStorageSize, "t"),
    FIELD(MaxStorageSize, "s"),
    FIELD(TemporaryStorageLiveDays, "ts"),
    FIELD(MaxActiveArtifactsNumber, "a"),
    FIELD(StorageSlotGoldMoneyPrice, "p"),
    FIELD(FriendsNumberPerStorageSlot, "x"),
    FIELD(ActiveSlotGoldMoneyPrice, "y"),
    FIELD(FriendsNumberPerActiveSlot, "z"))

VANTREL_TYPE(StaticDrawingData, Object,
    FIELD(ClicksPerDrawingPart, "c"))

}
