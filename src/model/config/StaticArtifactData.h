/*
 * Holds the configuration for artifact storage and active slots, and a second, independent record
 * for drawings.
 */
#pragma once

#include <cstdint>

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class StaticArtifactData : public Object {
    VANTREL_OBJECT(StaticArtifactData)
    int32_t ActiveArtifactsNumberByKind = 0;
    int32_t MaxTemporaryStorageSize = 0;
    int32_t MaxStorageSize = 0;
    /* A `double` allows parts of a day: 0.5 stands for 12 hours. */
    double TemporaryStorageLiveDays = 0;
    int32_t MaxActiveArtifactsNumber = 0;
    int32_t StorageSlotGoldMoneyPrice = 0;
    /* The numbers of friends can differ from entry to entry, while the gold price of a storage
       slot is a single value. */
    List<int32_t> FriendsNumberPerStorageSlot;
    int32_t ActiveSlotGoldMoneyPrice = 0;
    List<int32_t> FriendsNumberPerActiveSlot;
};

class StaticDrawingData : public Object {
    VANTREL_OBJECT(StaticDrawingData)
    List<int32_t> ClicksPerDrawingPart;
};

}
