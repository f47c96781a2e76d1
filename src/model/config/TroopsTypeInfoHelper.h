#pragma once

#include <cstdint>
#include <optional>

#include "base/String.h"

namespace vantrel {

class TroopsTypeInfo;
enum class TroopsGroupId : int32_t;
enum class TroopsKindId : int32_t;

/// What screens call troops.
class TroopsTypeInfoHelper {
public:
    static String GetUnitKind(const TroopsTypeInfo& info);
    /// Scouts are called so whatever their group. "" for a group without a name.
    static String GetUnitGroupString(std::optional<TroopsKindId> kind, TroopsGroupId groupId);
};

}
