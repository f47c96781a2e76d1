#pragma once

#include "base/Action.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class NetworkConnectionDto;
class UserSocialData;

/// The player in the social networks, as the sign-in sends it on.
class CommonSocialData : public Object {
public:
    Ref<UserSocialData> Data;
    List<String> FriendIds;
    Ref<vantrel::NetworkConnectionDto> NetworkConnectionDto;
};

/// Changes what the settings have of the current player, if they have him. Others may be reading it: a changed copy
/// takes its place.
void ChangeSocialData(const Action<UserSocialData&>& change);

}
