#pragma once

#include <cstdint>
#include <optional>

#include "base/String.h"

namespace vantrel {

class TroopsTypeInfo;
enum class TroopsGroupId : int32_t;
enum class TroopsKindId : int32_t;

/// Returns the names of troop kinds and groups for the player.
class TroopsTypeInfoHelper {
public:
    static String GetUnitKind(const TroopsTypeInfo& info);
    /// Returns the name of the group, for example "Infantry". All scouts (`Recon`) have the same name in every
    /// group. Returns an empty text if the group has no name.
    static String GetUnitGroupString(std::optional<TroopsKindId> kind, TroopsGroupId groupId);
};

}
