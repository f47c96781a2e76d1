#pragma once

#include <cstdint>

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class UserEditGuard;

/// Stores which news the player has received and which of them are unread. The server sends the news to all players.
class UserGlobalMessageData : public Object {
    VANTREL_OBJECT(UserGlobalMessageData)
    int32_t LastKnownMessageId = 0;
    int32_t LastKnownStaticMessageId = 0;
    List<int32_t> UnreadMessageIds;

    void Update(UserEditGuard& user, const Ref<UserGlobalMessageData>& other);
};

}
