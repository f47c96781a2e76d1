#pragma once

#include <cstdint>

#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class UserGameData;
class UserSocialData;

/// A player. `SocialData` describes the player's account, for example the name and the photo. `GameData` is the
/// player's state in the game.
class User : public Object {
    VANTREL_OBJECT(User)
    int64_t Id = 0;
    int64_t DwhUserId = 0;
    Ref<UserSocialData> SocialData;
    Ref<UserGameData> GameData;
};

}
