#pragma once

#include <cstdint>

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class UserGameData;
class UserSocialData;

/// A player: who it is, what everybody may see of it, and its game.
class User : public Object {
    VANTREL_OBJECT(User)
    int64_t Id = 0;
    int64_t DwhUserId = 0;
    Ref<UserSocialData> SocialData;
    Ref<UserGameData> GameData;
};

}
