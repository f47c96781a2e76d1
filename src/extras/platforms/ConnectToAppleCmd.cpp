/*
 * Builds the request that links an Apple account, and registers the short keys for the fields of
 * its input and output.
 */
#include "extras/platforms/ConnectToAppleCmd.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(ConnectAppleAccountError, Object,
    FIELD(UserId, "i"),
    FIELD(BoundToOrvandiId, "e"),
    FIELD(BoundToFacebookId, "f"),
    FIELD(Code, "c"))
VANTREL_TYPE(AppleAccountReconnectDto, Object,
    FIELD(KnownUserId, "k"))
VANTREL_TYPE(ConnectToAppleInput, Object,
    FIELD(IdToken, "it"),
    FIELD(ReconnectData, "r"))
VANTREL_TYPE(ConnectToAppleOutput, Object,
    FIELD(PlayerId, "p"),
    FIELD(Error, "e"))

ConnectToAppleCmd::ConnectToAppleCmd(const String& idToken, std::optional<int64_t> userId)
    : BaseAuthExtCmd("ConnectToApple", /*allowErrorPopup=*/false) {
    Input = New<ConnectToAppleInput>();
    Input->IdToken = idToken;
    // `ReconnectData` stays null unless an id is given, so its presence marks a request to move
    // the link.
    if (!userId) return;
    Input->ReconnectData = New<AppleAccountReconnectDto>();
    Input->ReconnectData->KnownUserId = *userId;
}

}
