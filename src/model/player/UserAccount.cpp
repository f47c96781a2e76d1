#include "model/player/UserAccount.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserAccount, Object, "Assets.Core.Model.Gameplay.Users.UserAccount")

}
