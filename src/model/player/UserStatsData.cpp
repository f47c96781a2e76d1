#include "model/player/UserStatsData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserStatsData, Object, "Assets.Core.Model.Gameplay.Users.UserStatsData")

}
