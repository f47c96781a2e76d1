#pragma once

#include <cstdint>
#include <optional>

#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class LocalizedText;
enum class MineKindId : int32_t;
enum class ResourceTypeId : int32_t;

class MineType : public Object {
    VANTREL_OBJECT(MineType)
    int32_t TypeId = 0;
    int32_t Level = 0;
    Ref<const LocalizedText> TypeName;
    std::optional<ResourceTypeId> ResourceType;
    String Url;
    String SmallUrl;

    MineKindId Kind() const;
};

class StaticMineData : public Object {
    VANTREL_OBJECT(StaticMineData)
    List<Ref<const MineType>> MineTypes;

    /// Returns the configuration of a type of mine. Throws if the type doesn't exist.
    Ref<const MineType> GetMineType(int32_t typeId) const;
};

}
