#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/Object.h"

namespace vantrel {

class Resources;
class UserEditGuard;

/// Boxes of resources in the player's base and in the bases of friends.
class UserTreasureData : public Object {
    VANTREL_OBJECT(UserTreasureData)
    int64_t LastBoxId = 0;
    Ref<Resources> UserBoxesQuantity;  // number of boxes of each resource
    Ref<Resources> FriendsBoxesQuantity;
    Ref<Resources> BoxesValues;  // amount in one box of each resource
    Dictionary<int64_t, int32_t> BoxesByUsers;  // number of boxes that the player has opened, by friend

    void Update(UserEditGuard& user, const Ref<UserTreasureData>& other);
};

}
