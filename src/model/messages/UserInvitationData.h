#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class UserEditGuard;
enum class SocialInvitationNetworkId : int32_t;

/// An invitation that the player has sent to a friend in a social network.
class SocialInvitation : public Object {
    VANTREL_OBJECT(SocialInvitation)
    String UserSocialId;
    std::optional<int64_t> UserId;  // set when the friend plays the game
    String Name;
    std::optional<DateTime> Date;
    String AvatarUrl;
    vantrel::SocialInvitationNetworkId SocialInvitationNetworkId{};
};

class UserInvitationData : public Object {
    VANTREL_OBJECT(UserInvitationData)
    List<Ref<SocialInvitation>> AcceptedInvitations;
    List<Ref<SocialInvitation>> ReachedLevelInvitations;
    List<Ref<SocialInvitation>> SentInvitations;
    int32_t InvitedUserCount = 0;
    bool EligibleForInvitationBonus = false;
    bool InvitedByLink = false;
    int32_t ConstructionBlockCount = 0;  // number of blocks that the player has

    void Update(UserEditGuard& user, const Ref<UserInvitationData>& other);
};

}
