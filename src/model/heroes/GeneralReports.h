#pragma once

#include <cstdint>
#include <optional>

#include "base/Dictionary.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class UserGeneralInfo;
class UserVantrelDataGeneral;
enum class GeneralElement : int32_t;
enum class GeneralRank : int32_t;
enum class GeneralRarity : int32_t;
enum class GeneralTypeId : int32_t;
enum class MonsterTypeId : int32_t;

/// Describes the new general that the player gets by using a scroll. A scroll is an item of the black market.
class GeneralStats : public Object {
    VANTREL_OBJECT(GeneralStats)
    std::optional<GeneralTypeId> TypeId;
    std::optional<GeneralRarity> Rarity;
    std::optional<GeneralElement> Element;
    std::optional<GeneralRank> Rank;
    std::optional<int32_t> AwakeningLevel;
    std::optional<int32_t> Level;
};

class GeneralReward : public Object {
    VANTREL_OBJECT(GeneralReward)
    double ExperienceGained = 0;
    double EnergyPoints = 0;
    Dictionary<int32_t, int32_t> ItemsById;
};

/// The result of a general's fight against a monster.
class GeneralsMonsterResult : public Object {
    VANTREL_OBJECT(GeneralsMonsterResult)
    Ref<UserGeneralInfo> General;
    bool IsCrit = false;
    int64_t MonsterId = 0;
    MonsterTypeId MonsterType{};
    int32_t MonsterLevel = 0;
    double MonsterHpInitial = 0;
    double MonsterHpLeft = 0;
    Ref<GeneralReward> Reward;
};

class GeneralsMessageInfo : public Object {
    VANTREL_OBJECT(GeneralsMessageInfo)
    List<int64_t> GeneralsLimitViolators;  // ids of users who have too many generals
    List<Ref<UserVantrelDataGeneral>> Generals;
};

}
