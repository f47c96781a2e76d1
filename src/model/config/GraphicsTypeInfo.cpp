#include "model/config/GraphicsTypeInfo.h"

#include "base/Register.h"
#include "model/economy/FutureCityIds.h"

namespace vantrel {

VANTREL_TYPE(GraphicsLevelInfo, Object, "Assets.Core.Model.Static.GraphicsLevelInfo",
    FIELD(FrameName, "u"),
    FIELD(AtlasName, "p"),
    FIELD(OffsetX, "ox"),
    FIELD(OffsetY, "oy"),
    FIELD(BrokenOffsetX, "bx"),
    FIELD(BrokenOffsetY, "by"),
    FIELD(IsLocked, "l"))

VANTREL_TYPE(GraphicsTypeInfo, Object, "Assets.Core.Model.Static.GraphicsTypeInfo",
    FIELD(Url, "u"),
    FIELD(PreviewUrl, "p"),
    FIELD(X, "x"),
    FIELD(Y, "y"),
    FIELD(SizeX, "sx"),
    FIELD(SizeY, "sy"),
    FIELD(ShopWeight, "sw"),
    FIELD(ClietnSortOrder, "n"),
    FIELD(LevelDictionary, "li"),
    FIELD(NewUntil, "l"),
    FIELD(Layer, "z"))

/// Returns the graphics for a level of an object. Not every level has its own graphics. For example, if only levels 3
/// and 5 have some, level 4 uses those of level 3. Levels 1 and 2 also use those of level 3, because there are none
/// below. Returns null if the object has no graphics at all.
Ref<const GraphicsLevelInfo> GraphicsTypeInfo::GetLevelInfo(int32_t level) const {
    if (LevelDictionary.IsNullOrEmpty()) return nullptr;
    const KeyValuePair<int32_t, Ref<const GraphicsLevelInfo>>* highestUpToLevel = nullptr;
    const KeyValuePair<int32_t, Ref<const GraphicsLevelInfo>>* lowest = nullptr;
    for (const auto& entry : LevelDictionary) {
        if (!lowest || entry.Key < lowest->Key) lowest = &entry;
        if (entry.Key <= level && (!highestUpToLevel || entry.Key > highestUpToLevel->Key)) highestUpToLevel = &entry;
    }
    return highestUpToLevel ? highestUpToLevel->Value : lowest->Value;
}

}
