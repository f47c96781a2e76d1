#pragma once

#include <cstdint>

#include "base/List.h"
#include "base/Object.h"
#include "base/TimeSpan.h"

namespace vantrel {

class LocalizedText;
class Resources;
enum class GeneralTypeId : int32_t;

/// Its presence says that a general can be activated in the home sector.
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
    Ref<const LocalizedText> SpecialisationName;
};

class GeneralTypeInfo : public Object {
    VANTREL_OBJECT(GeneralTypeInfo)
    GeneralTypeId Type{};
    List<int32_t> SkillTypes;  // in the order of `GeneralLevelInfo::SkillPowers`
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
    double ExperienceGained = 0;  // by whom a general of this rank is fed to
    Ref<const Resources> FeedingPrice;
    TimeSpan FreezingTime;  // how long its death takes
    Ref<const Resources> RevivePrice;  // with all of that time left
    Ref<const Resources> MaxLevelReward;
};

}
