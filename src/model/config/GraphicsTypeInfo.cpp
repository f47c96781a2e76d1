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

/// Returns the graphics for a level of an object. Not every level has its own graphics. For the other levels, returns
/// the graphics of the next lower level that has some. If there is no such level, returns the graphics of the lowest
/// level. Returns null if the object has no graphics at all.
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
