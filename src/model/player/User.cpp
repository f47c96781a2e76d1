/*
 * Registers the four properties of `User`, each with a short name for its JSON.
 */
#include "model/player/User.h"

#include "base/Register.h"
#include "model/player/UserGameData.h"
#include "services/accounts/UserSocialData.h"

namespace vantrel {

VANTREL_TYPE(User, Object,
    PROPERTY(Id, "i"),
    PROPERTY(DwhUserId, "d"),
    PROPERTY(SocialData, "s"),
    PROPERTY(GameData, "g"))

}
