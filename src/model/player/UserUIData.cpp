#include "model/player/UserUIData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserUIData, Object, "Assets.Core.Model.Gameplay.Users.UserUIData")

}
