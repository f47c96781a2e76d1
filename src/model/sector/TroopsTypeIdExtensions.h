#pragma once

#include <cstdint>
#include <optional>

#include "base/List.h"

namespace vantrel {

enum class TroopsGroupId : int32_t;

/// What kind of troops a type is, by the current configuration. A type it doesn't know is none of them.
class TroopsTypeIdExtensions {
public:
    static bool IsValid(int32_t typeId);
    static bool IsStrategyUnit(int32_t typeId);
    static bool IsMissileUnit(int32_t typeId) noexcept;
    static bool IsHiddenMissileUnit(int32_t typeId) noexcept;
    static bool IsExclusiveUnit(int32_t typeId) noexcept;

    /// The type itself when it has no regular form.
    static int32_t ToRegular(int32_t typeId);
    // -1 when it has no such form.
    static int32_t ToGold(int32_t typeId);
    static int32_t ToMutant(int32_t typeId);
    static bool IsRegular(int32_t typeId) { return ToRegular(typeId) == typeId; }
    static bool IsGold(int32_t typeId) { return ToGold(typeId) == typeId; }
    static bool IsMutant(int32_t typeId) { return ToMutant(typeId) == typeId; }

    /// That of its regular form.
    static std::optional<TroopsGroupId> GetGroupId(int32_t troopsTypeId);
    static List<int32_t> GetTroopsTypesIdsForGroup(TroopsGroupId groupId);
    /// The first line of a group that has two; any other group itself.
    static TroopsGroupId ToRegular(TroopsGroupId groupId) noexcept;
};

}
