#pragma once

#include "base/Action.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class NetworkConnectionDto;
class UserSocialData;

/// The player's data in social networks. The sign-in sends it to the game server.
class CommonSocialData : public Object {
public:
    Ref<UserSocialData> Data;
    List<String> FriendIds;
    Ref<vantrel::NetworkConnectionDto> NetworkConnectionDto;
};

/// Changes the social data of the current player, if there is any. Replaces the data by a changed copy, because other
/// threads may be reading it.
void ChangeSocialData(const Action<UserSocialData&>& change);

}
