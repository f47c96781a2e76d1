#pragma once

#include <optional>

#include "base/Dictionary.h"
#include "base/Object.h"

namespace vantrel {

enum class ResourceTypeId : int32_t;

class MineTypeInfo : public Object {
    VANTREL_OBJECT(MineTypeInfo)
    vantrel::ResourceTypeId ResourceTypeId{};
    int32_t ResourcesTotal = 0;
    int32_t DensityPerDau = 0;
    std::optional<int32_t> AttackersMinimalLevel;
    std::optional<int32_t> AttackersMaximalLevel;
};

/// The configuration of dynamic mines, which appear and disappear on the map.
class DynamicMinesConfiguration : public Object {
    VANTREL_OBJECT(DynamicMinesConfiguration)
    int64_t Revision = 0;
    Dictionary<int32_t, Ref<MineTypeInfo>> MineTypeInfos;
    /// Hours from the start of an occupation until the troops begin to mine.
    double MiningDelayHours = 0;
    double FreeMineInactivityTimeoutHours = 0;
    /// The number of dynamic mines that one player can occupy at a time.
    int32_t OccupiedMinesDefaultLimit = 0;
};

}
