/*
 * Sends the inviter's social id and network to the server and writes the same two values into the
 * player's common data. Edit() reads them from the input that the constructor built, so the
 * request and the local state agree.
 */
#include "model/messages/SetUserInviterCmd.h"

#include "base/Register.h"
#include "model/player/UserCommonData.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"

namespace vantrel {

VANTREL_TYPE(SetUserInviterInput, Object,
    FIELD(InviterSocialId, "i"),
    FIELD(SocialInvitationNetworkId, "c"))

static Ref<SetUserInviterInput> MakeInput(const String& socialId, SocialInvitationNetworkId networkId) {
    const auto input = New<SetUserInviterInput>();
    input->InviterSocialId = socialId;
    input->SocialInvitationNetworkId = networkId;
    return input;
}

SetUserInviterCmd::SetUserInviterCmd(const String& socialId, SocialInvitationNetworkId networkId)
    : UserEditCmd("SetUserInviter", MakeInput(socialId, networkId)) {
    EventCategory = EventCategory::Profile;
}

void SetUserInviterCmd::Edit(UserEditGuard& user, const Ref<SetUserInviterInput>& input) {
    // Precondition: the player's game data and its CommonData exist, because both are dereferenced
    // here.
    auto& data = *user.RawGameData()->CommonData;
    data.InviterSocialId = input->InviterSocialId;
    data.SocialInvitationNetworkId = input->SocialInvitationNetworkId;
}

}
