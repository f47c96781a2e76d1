#pragma once

#include <cstdint>

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class UserEditGuard;

/// The state of the news that the server sends to all players: which ones this player knows and has read.
class UserGlobalMessageData : public Object {
    VANTREL_OBJECT(UserGlobalMessageData)
    int32_t LastKnownMessageId = 0;
    int32_t LastKnownStaticMessageId = 0;
    List<int32_t> UnreadMessageIds;

    void Update(UserEditGuard& user, const Ref<UserGlobalMessageData>& other);
};

}
