/*
 * Registers the fields of the skill configuration under short keys, which are unique only within
 * one type: `t` is `ImprovementSeconds` in `SkillLevelInfo` but `AffectedTypes` in `SkillType`.
 */
#include "model/heroes/SkillType.h"

#include "base/Register.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

VANTREL_TYPE(RequiredSkill, Object,
    FIELD(SkillTypeId, "i"),
    FIELD(RequiredLevel, "l"))

VANTREL_TYPE(SkillLevelInfo, Object,
    FIELD(EffectValue, "v"),
    FIELD(ImprovementSeconds, "t"))

VANTREL_TYPE(SkillType, Object,
    FIELD(Id, "i"),
    FIELD(Name, "n"),
    FIELD(IconUrl, "u"),
    FIELD(EngineIcon, "ui"),
    FIELD(X, "x"),
    FIELD(Y, "y"),
    FIELD(RequiredSkills, "r"),
    FIELD(EffectTypeId, "e"),
    FIELD(LevelInfos, "l"),
    FIELD(AffectedTypes, "t"))

}
