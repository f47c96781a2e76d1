#include "model/heroes/UserSkillData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserSkillData, Object, "Assets.Core.Model.Gameplay.Heroes.UserSkillData")

}
