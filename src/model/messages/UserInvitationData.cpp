/*
 * Binds the invitation records to one-letter keys and updates the player's invitation data by a
 * plain member copy.
 */
#include "model/messages/UserInvitationData.h"

#include "base/Register.h"
#include "model/messages/SocialInvitationNetworkId.h"
#include "model/player/UpdatableUtils.h"

namespace vantrel {

VANTREL_TYPE(SocialInvitation, Object,
    FIELD(UserSocialId, "i"),
    FIELD(UserId, "u"),
    FIELD(Name, "n"),
    FIELD(Date, "d"),
    FIELD(AvatarUrl, "p"),
    FIELD(SocialInvitationNetworkId, "c"))

VANTREL_TYPE(UserInvitationData, Object,
    FIELD(AcceptedInvitations, "a"),
    FIELD(ReachedLevelInvitations, "r"),
    FIELD(SentInvitations, "s"),
    FIELD(InvitedUserCount, "i"),
    FIELD(EligibleForInvitationBonus, "e"),
    FIELD(InvitedByLink, "l"),
    FIELD(ConstructionBlockCount, "c"))

void UserInvitationData::Update(UserEditGuard&, const Ref<UserInvitationData>& other) {
    // `other` is dereferenced unchecked, so it must not be null. The three lists aren't merged by
    // id, unlike the mail in UserMessageData::Update().
    UpdatableUtils::CopyMembers(*this, *other);
}

}
