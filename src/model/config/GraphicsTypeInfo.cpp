/*
 * Registers the graphics types and picks the graphics for a level, falling back to another level
 * when there is no exact match.
 */
#include "model/config/GraphicsTypeInfo.h"

#include "base/Register.h"
#include "model/economy/FutureCityIds.h"

namespace vantrel {

VANTREL_TYPE(GraphicsLevelInfo, Object,
    FIELD(FrameName, "u"),
    FIELD(AtlasName, "p"),
    FIELD(OffsetX, "ox"),
    FIELD(OffsetY, "oy"),
    FIELD(BrokenOffsetX, "bx"),
    FIELD(BrokenOffsetY, "by"),
    FIELD(IsLocked, "l"))

VANTREL_TYPE(GraphicsTypeInfo, Object,
    FIELD(Url, "u"),
    FIELD(PreviewUrl, "p"),
    FIELD(X, "x"),
    FIELD(Y, "y"),
    FIELD(SizeX, "sx"),
    FIELD(SizeY, "sy"),
    FIELD(ShopWeight, "sw"),
    FIELD(ClientSortOrder, "n"),
    FIELD(LevelDictionary, "li"),
    FIELD(NewUntil, "l"),
    FIELD(Layer, "z"))

/// For example, if only levels 3 and 5 have graphics, level 4 uses those of level 3. Levels 1 and 2 also use those of
/// level 3, because there are none below.
Ref<const GraphicsLevelInfo> GraphicsTypeInfo::GetLevelInfo(int32_t level) const {
    // Guarantees at least one entry below, so lowest is set when the loop ends.
    if (LevelDictionary.IsNullOrEmpty()) return nullptr;
    const KeyValuePair<int32_t, Ref<const GraphicsLevelInfo>>* highestUpToLevel = nullptr;
    const KeyValuePair<int32_t, Ref<const GraphicsLevelInfo>>* lowest = nullptr;
    // One full pass finds both candidates without relying on the dictionary's order. The entry
    // must stay a reference, because the pointers are used after the loop.
    for (const auto& entry : LevelDictionary) {
        if (!lowest || entry.Key < lowest->Key) lowest = &entry;
        if (entry.Key <= level && (!highestUpToLevel || entry.Key > highestUpToLevel->Key)) highestUpToLevel = &entry;
    }
    // With keys 3 and 5, level 9 gives the entry for 5.
    return highestUpToLevel ? highestUpToLevel->Value : lowest->Value;
}

}
