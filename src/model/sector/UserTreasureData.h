#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/Object.h"

namespace vantrel {

class Resources;
class UserEditGuard;

/// Boxes of resources that lie in the player's sector and in those of friends.
class UserTreasureData : public Object {
    VANTREL_OBJECT(UserTreasureData)
    int64_t LastBoxId = 0;
    Ref<Resources> UserBoxesQuantity;  // how many boxes there are, for each resource
    Ref<Resources> FriendsBoxesQuantity;
    Ref<Resources> BoxesValues;  // what one box of each resource holds
    Dictionary<int64_t, int32_t> BoxesByUsers;  // opened in each friend's sector

    void Update(UserEditGuard& user, const Ref<UserTreasureData>& other);
};

}
