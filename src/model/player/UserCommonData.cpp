#include "model/player/UserCommonData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserCommonData, Object, "Assets.Core.Model.Gameplay.Users.UserCommonData")

}
