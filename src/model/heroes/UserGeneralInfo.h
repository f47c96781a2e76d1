#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/Object.h"

namespace vantrel {

class UserEditGuard;
enum class GeneralElement : int32_t;
enum class GeneralRank : int32_t;
enum class GeneralRarity : int32_t;
enum class GeneralTypeId : int32_t;

/// The public data of a general, which other players can see too.
class UserVantrelDataGeneral : public Object {
    VANTREL_OBJECT(UserVantrelDataGeneral)
    int64_t Id = 0;
    GeneralTypeId TypeId{};
    GeneralRarity Rarity{};
    GeneralElement Element{};
    GeneralRank Rank{};
    int32_t AwakeningLevel = 0;
    int32_t Level = 0;
    Dictionary<int32_t, int32_t> SkillLevels;  // by skill type; 0 if a skill is missing
};

/// A general of the player, with the data that only the owner has.
class UserGeneralInfo : public UserVantrelDataGeneral {
    VANTREL_OBJECT(UserGeneralInfo)
    double Experience = 0;
    std::optional<DateTime> OriginalDeadFrom;  // like `DeadFrom`, but boosts don't change it
    std::optional<DateTime> DeadFrom;
    std::optional<DateTime> DeadUntil;

    bool IsDead() const noexcept { return DeadUntil.has_value(); }
    bool IsAwaken() const noexcept { return AwakeningLevel > 0; }
    /// Revives the general.
    void Unfreeze() noexcept { OriginalDeadFrom = DeadFrom = DeadUntil = std::nullopt; }
    /// Returns the last level that the screens have announced to the player. If `Level` is higher, the player must
    /// still be told about the new level. The first call returns the current level, because nothing is new yet.
    int32_t OldLevel();
    void SetOldLevel(int32_t level) noexcept { _oldLevel = level; }
    void Update(UserEditGuard& user, const Ref<UserGeneralInfo>& other);

private:
    std::optional<int32_t> _oldLevel;
};

}
