#include "model/player/UserClanData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserClanData, Object, "Assets.Core.Model.Gameplay.Users.UserClanData")

}
