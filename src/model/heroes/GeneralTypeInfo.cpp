/*
 * Registers the configuration types of generals and gives each field a short key. A key has to be
 * unique only within its own type: "s" means SkillTypes in GeneralTypeInfo but SectorUsage in
 * GeneralUsageInfo.
 */
#include "model/heroes/GeneralTypeInfo.h"

#include "base/Register.h"
#include "model/heroes/GeneralIds.h"
#include "model/player/Resources.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

// Lists no fields because the object has none; what counts is whether SectorUsage in
// GeneralUsageInfo is null.
VANTREL_TYPE(UsageInSector, Object)

VANTREL_TYPE(UsageInBattle, Object,
    FIELD(CanParticipateCooperativeAttack, "c"),
    FIELD(ValidTargets, "t"),
    FIELD(ValidOrders, "o"))

VANTREL_TYPE(GeneralUsageInfo, Object,
    FIELD(SectorUsage, "s"),
    FIELD(BattleUsage, "b"))

VANTREL_TYPE(GeneralVisualData, Object,
    FIELD(Name, "n"),
    FIELD(SpecializationName, "s"))

VANTREL_TYPE(GeneralTypeInfo, Object,
    FIELD(Type, "t"),
    FIELD(SkillTypes, "s"),
    FIELD(UsageInfo, "u"),
    FIELD(VisualData, "v"))

VANTREL_TYPE(GeneralLevelInfo, Object,
    FIELD(GeneralExperienceNeededForNextLevel, "e"),
    FIELD(SkillPowers, "p"),
    FIELD(AttackPower, "a"),
    FIELD(NeedsAwakening, "w"),
    FIELD(CritChance, "c"))

VANTREL_TYPE(GeneralRankInfo, Object,
    FIELD(ExperienceGained, "e"),
    FIELD(FeedingPrice, "r"),
    FIELD(FreezingTime, "f"),
    FIELD(RevivePrice, "h"),
    FIELD(MaxLevelReward, "l"))

}
