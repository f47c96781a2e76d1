#include "model/heroes/UserWisdomSkillsData.h"

#include "base/Register.h"
#include "model/config/StaticData.h"
#include "model/heroes/StaticWisdomSkillsData.h"

namespace vantrel {

VANTREL_TYPE(UserWisdomSkill, Object, "Assets.Core.Model.Gameplay.Heroes.UserWisdomSkill",
    FIELD(Id, "i"))

VANTREL_TYPE(UserWisdomSkillsData, Object, "Assets.Core.Model.Gameplay.Heroes.UserWisdomSkillsData",
    FIELD(CurrentWisdomLevel, "l"),
    FIELD(WisdomPoints, "w"),
    FIELD(ActiveWisdomSkills, "s"))

Ref<const WisdomSkill> UserWisdomSkill::Type() {
    if (!_type) _type = StaticData::Current()->WisdomSkillsData->GetSkill(Id);
    return _type;
}

}
