#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

enum class SceneLayer : int32_t;

VANTREL_ENUM(ClientSortOrder, int32_t, Default = 0, New = 1, Holiday = 2)

class GraphicsLevelInfo : public Object {
    VANTREL_OBJECT(GraphicsLevelInfo)
    String FrameName;
    String AtlasName;
    std::optional<int32_t> OffsetX;
    std::optional<int32_t> OffsetY;
    std::optional<int32_t> BrokenOffsetX;
    std::optional<int32_t> BrokenOffsetY;
    bool IsLocked = false;
};

class GraphicsTypeInfo : public Object {
    VANTREL_OBJECT(GraphicsTypeInfo)
    String Url;
    String PreviewUrl;
    int32_t X = 0;
    int32_t Y = 0;
    std::optional<int32_t> SizeX;
    std::optional<int32_t> SizeY;
    std::optional<int32_t> ShopWeight;
    vantrel::ClientSortOrder ClientSortOrder{};
    Dictionary<int32_t, Ref<const GraphicsLevelInfo>> LevelDictionary;
    std::optional<DateTime> NewUntil;
    SceneLayer Layer{};

    /// Returns the graphics for a level. Not every level has its own graphics, so this can be the graphics of another
    /// level. Returns null if the object has no graphics at all.
    Ref<const GraphicsLevelInfo> GetLevelInfo(int32_t level) const;
};

}
