/*
 * Declares the skill types and the settings for skill points.
 */
#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/Object.h"

namespace vantrel {

class Resources;
class SkillType;

class StaticSkillData : public Object {
    VANTREL_OBJECT(StaticSkillData)
    List<Ref<const SkillType>> SkillTypes;
    int32_t SkillPointsForRaidLocationLevel = 0;
    List<Ref<const Resources>> PointsDiscardPriceByAttempt;
    Dictionary<int32_t, int32_t> SkillPointsPerLevel;

    /* Searches SkillTypes on each call, so no Cache() step is needed before it. */
    Ref<const SkillType> GetSkillType(int32_t typeId) const;
};

}
