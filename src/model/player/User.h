#pragma once

#include <cstdint>

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class UserGameData;
class UserSocialData;

/// A player, with the public data and the state of the game.
class User : public Object {
    VANTREL_OBJECT(User)
    int64_t Id = 0;
    int64_t DwhUserId = 0;
    Ref<UserSocialData> SocialData;
    Ref<UserGameData> GameData;
};

}
