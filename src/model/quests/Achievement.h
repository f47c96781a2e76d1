#pragma once

#include <cstdint>
#include <optional>

#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/Object.h"

namespace vantrel {

class AchievementType;
class AllianceAchievementType;
class Resources;
class Troops;
enum class AchievementTypeId : int32_t;
enum class AllianceAchievementTypeId : int32_t;

VANTREL_ENUM(AllianceAchievementBonusState, int32_t, Empty = 0, Deferred = 1, Active = 2, Applied = 3)

/// Reports to the server that the player has seen a level of an achievement.
class ReadAchievementDto : public Object {
    VANTREL_OBJECT(ReadAchievementDto)
    AchievementTypeId TypeId{};
    int32_t Level = 0;

    ReadAchievementDto() = default;
    ReadAchievementDto(AchievementTypeId typeId, int32_t level) noexcept : TypeId(typeId), Level(level) {}
};

/// A level of an achievement that the player has reached.
class Achievement : public Object {
    VANTREL_OBJECT(Achievement)
    AchievementTypeId TypeId{};
    int32_t Level = 0;
    bool IsRead = false;
    bool IsPrizeAvailable = false;
    double GoldMoneyPrize = 0;
    Ref<vantrel::Troops> Troops;
    int32_t SkillPoints = 0;
    Ref<vantrel::Resources> Resources;

    Ref<const AchievementType> Type() const;

private:
    mutable Ref<const AchievementType> _type;
};

class AllianceAchievementUserLevelInfo : public Object {
    VANTREL_OBJECT(AllianceAchievementUserLevelInfo)
    AllianceAchievementBonusState BonusState{};
    int64_t AppendAllianceId = 0;  // the player's alliance when this level was started
    std::optional<int64_t> CompletedAllianceId;
    std::optional<int64_t> AppliedBonusAllianceId;
};

/// The player's progress in an achievement for members of an alliance.
class AllianceAchievementUserInfo : public Object {
    VANTREL_OBJECT(AllianceAchievementUserInfo)
    AllianceAchievementTypeId TypeId{};
    std::optional<int32_t> ActiveLevel;
    Dictionary<int32_t, Ref<AllianceAchievementUserLevelInfo>> LevelsInfo;

    Ref<const AllianceAchievementType> Type() const;

private:
    mutable Ref<const AllianceAchievementType> _type;
};

}
