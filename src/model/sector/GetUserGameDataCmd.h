#pragma once

#include <cstdint>

#include "services/game/GameCmd.h"

namespace vantrel {

class UserGameData;

class UserGameDataInput : public Object {
    VANTREL_OBJECT(UserGameDataInput)
    int64_t VisitorUserId = 0;
    int64_t UserId = 0;
};

class UserGameDataOutput : public Object {
    VANTREL_OBJECT(UserGameDataOutput)
    int64_t UserId = 0;
    Ref<UserGameData> GameData;
};

/// Loads the data of another player, for example to show their base or their items.
class GetUserGameDataCmd : public GameCmd<GetUserGameDataCmd, UserGameDataInput, UserGameDataOutput> {
public:
    explicit GetUserGameDataCmd(int64_t userId);
};

}
