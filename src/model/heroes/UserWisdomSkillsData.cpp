#include "model/heroes/UserWisdomSkillsData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserWisdomSkillsData, Object, "Assets.Core.Model.Gameplay.Heroes.UserWisdomSkillsData")

}
