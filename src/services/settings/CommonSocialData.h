#pragma once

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

}
