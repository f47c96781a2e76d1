#pragma once

#include <cstdint>
#include <optional>

#include "base/List.h"

namespace vantrel {

class SceneObjectType;
enum class TroopsGroupId : int32_t;

/// Classifies types of troops according to the current configuration. All checks return false for unknown types.
class TroopsTypeIdExtensions {
public:
    static bool IsValid(int32_t typeId);
    static bool IsStrategyUnit(int32_t typeId);
    static bool IsMissileUnit(int32_t typeId) noexcept;
    static bool IsHiddenMissileUnit(int32_t typeId) noexcept;
    static bool IsExclusiveUnit(int32_t typeId) noexcept;
    /// Returns true for troops that players can train. Strategic units and types with the limit 0 can't be trained.
    static bool IsTrainable(const SceneObjectType& type);

    /// Many troops have other forms, such as a gold form or a mutant. Returns the type of the regular form, or the type
    /// itself if it has no other form.
    static int32_t ToRegular(int32_t typeId);
    // ToGold() and ToMutant() return the gold or the mutant form of a type of troops, or -1 if it has no such form.
    static int32_t ToGold(int32_t typeId);
    static int32_t ToMutant(int32_t typeId);
    static bool IsRegular(int32_t typeId) { return ToRegular(typeId) == typeId; }
    static bool IsGold(int32_t typeId) { return ToGold(typeId) == typeId; }
    static bool IsMutant(int32_t typeId) { return ToMutant(typeId) == typeId; }

    /// Returns the group of this type of troops, such as infantry, or null for an unknown type. Gold forms and mutants
    /// belong to the group of their regular form.
    static std::optional<TroopsGroupId> GetGroupId(int32_t troopsTypeId);
    static List<int32_t> GetTroopsTypesIdsForGroup(TroopsGroupId groupId);
    /// Some kinds of troops are divided into two groups, which are trained in separate queues. Returns the main group
    /// of the two. For example, returns `Infantry` for both `Infantry` and `Infantry2`.
    static TroopsGroupId ToRegular(TroopsGroupId groupId) noexcept;
};

}
