#include "model/config/StaticArtifactData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(StaticArtifactData, Object, "Assets.Core.Model.Static.StaticArtifactData",
    FIELD(ActiveArtifactsNumberByKind, "n"),
    FIELD(MaxTemporaryStorageSize, "t"),
    FIELD(MaxStorageSize, "s"),
    FIELD(TemporaryStorageLiveDays, "ts"),
    FIELD(MaxActiveArtifactsNumber, "a"),
    FIELD(StorageSlotGoldMoneyPrice, "p"),
    FIELD(FriendsNumberPerStorageSlot, "x"),
    FIELD(ActiveSlotGoldMoneyPrice, "y"),
    FIELD(FriendsNumberPerActiveSlot, "z"))

VANTREL_TYPE(StaticDrawingData, Object, "Assets.Core.Model.Static.StaticDrawingData",
    FIELD(ClicksPerDrawingPart, "c"))

}
