#include "model/quests/UserQuestData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserQuestData, Object, "Assets.Core.Model.Gameplay.Quests.UserQuestData")

}
