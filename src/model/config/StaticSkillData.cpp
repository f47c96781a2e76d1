/*
 * Registers the skill configuration and finds skill types by id.
 */
#include "model/config/StaticSkillData.h"

#include "base/Register.h"
#include "model/heroes/SkillType.h"
#include "model/player/Resources.h"

namespace vantrel {

VANTREL_TYPE(StaticSkillData, Object,
    FIELD(SkillTypes, "s"),
    FIELD(SkillPointsForRaidLocationLevel, "r"),
    FIELD(PointsDiscardPriceByAttempt, "d"),
    FIELD(SkillPointsPerLevel, "p"))

Ref<const SkillType> StaticSkillData::GetSkillType(int32_t typeId) const {
    // SingleOrDefault() expects at most one skill type with this id, so ids in SkillTypes must be
    // unique.
    return SkillTypes.SingleOrDefault([typeId](const auto& type) { return type->Id == typeId; });
}

}
