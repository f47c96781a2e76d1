#include "model/player/UserGameSettings.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserGameSettings, Object, "Assets.Core.Model.Gameplay.Users.UserGameSettings")

}
