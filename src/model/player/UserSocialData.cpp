/*
 * Registers an object type that has no field entries, only a name string.
 */
#include "model/player/UserSocialData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserSocialData, Object, "Assets.Core.Model.Gameplay.Users.UserSocialData")

}
