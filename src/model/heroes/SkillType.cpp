#include "model/heroes/SkillType.h"

#include "base/Register.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

VANTREL_TYPE(RequiredSkill, Object, "Assets.Core.Model.Gameplay.Heroes.RequiredSkill",
    FIELD(SkillTypeId, "i"),
    FIELD(RequiredLevel, "l"))

VANTREL_TYPE(SkillLevelInfo, Object, "Assets.Core.Model.Gameplay.Heroes.SkillLevelInfo",
    FIELD(EffectValue, "v"),
    FIELD(ImprovementSeconds, "t"))

VANTREL_TYPE(SkillType, Object, "Assets.Core.Model.Gameplay.Heroes.SkillType",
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
