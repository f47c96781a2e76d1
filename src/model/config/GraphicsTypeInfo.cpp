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

Ref<const GraphicsLevelInfo> GraphicsTypeInfo::GetLevelInfo(int32_t level) const {
    if (LevelDictionary.IsNullOrEmpty()) return nullptr;
    const KeyValuePair<int32_t, Ref<const GraphicsLevelInfo>>* best = nullptr;
    for (const auto& entry : LevelDictionary) {
        const bool fits = entry.Key <= level;
        const bool bestFits = best && best->Key <= level;
        if (!best || (fits ? !bestFits || entry.Key > best->Key : !bestFits && entry.Key < best->Key)) best = &entry;
    }
    return best->Value;
}

}
