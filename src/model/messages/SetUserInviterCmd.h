/*
 * Carries the inviter's id and network to the server. The reply has no content, so Edit() works
 * from the input alone.
 */
#pragma once

#include "model/commands/UserEditCmd.h"
#include "model/messages/SocialInvitationNetworkId.h"

namespace vantrel {

class SetUserInviterInput : public Object {
    VANTREL_OBJECT(SetUserInviterInput)
    String InviterSocialId;
    // The field hides the name of its type inside the class, so the type is written with its
    // namespace.
    vantrel::SocialInvitationNetworkId SocialInvitationNetworkId{};
};

/// Reports to the server who has invited the player.
class SetUserInviterCmd : public UserEditCmd<SetUserInviterCmd, SetUserInviterInput, Void> {
public:
    SetUserInviterCmd(const String& socialId, SocialInvitationNetworkId networkId);

protected:
    void Edit(UserEditGuard& user, const Ref<SetUserInviterInput>& input) override;
};

}
