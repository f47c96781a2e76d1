#pragma once

#include <cstdint>

#include "base/List.h"
#include "base/Object.h"
#include "base/TimeSpan.h"

namespace vantrel {

class LocalizedText;
class Resources;
enum class GeneralTypeId : int32_t;

/// Contains no data. If a type of general has this object, the player can activate its generals in the base.
class UsageInSector : public Object {
    VANTREL_OBJECT(UsageInSector)
};

class UsageInBattle : public Object {
    VANTREL_OBJECT(UsageInBattle)
    bool CanParticipateCooperativeAttack = false;
    List<int32_t> ValidTargets;
    List<int32_t> ValidOrders;
};

class GeneralUsageInfo : public Object {
    VANTREL_OBJECT(GeneralUsageInfo)
    Ref<const UsageInSector> SectorUsage;
    Ref<const UsageInBattle> BattleUsage;
};

class GeneralVisualData : public Object {
    VANTREL_OBJECT(GeneralVisualData)
    Ref<const LocalizedText> Name;
    Ref<const LocalizedText> SpecializationName;
};

class GeneralTypeInfo : public Object {
    VANTREL_OBJECT(GeneralTypeInfo)
    GeneralTypeId Type{};
    List<int32_t> SkillTypes;  // ids, in the same order as `GeneralLevelInfo::SkillPowers`
    Ref<const GeneralUsageInfo> UsageInfo;
    Ref<const GeneralVisualData> VisualData;
};

class GeneralLevelInfo : public Object {
    VANTREL_OBJECT(GeneralLevelInfo)
    double GeneralExperienceNeededForNextLevel = 0;
    List<double> SkillPowers;
    double AttackPower = 0;
    bool NeedsAwakening = false;
    double CritChance = 0;
};

class GeneralRankInfo : public Object {
    VANTREL_OBJECT(GeneralRankInfo)
    double ExperienceGained = 0;  // experience that another general gets if a general of this rank is used up
    Ref<const Resources> FeedingPrice;
    TimeSpan FreezingTime;  // how long a general stays dead
    Ref<const Resources> RevivePrice;  // price if the whole time is still left; it falls with the remaining time
    Ref<const Resources> MaxLevelReward;
};

}
