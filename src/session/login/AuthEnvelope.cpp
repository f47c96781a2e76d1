/*
 * Maps the envelopes to their JSON keys. The input or output of a command is added under "o" by
 * the templates in the header, so the base types must not use this key.
 */
#include "session/login/AuthEnvelope.h"

#include "services/accounts/DeviceAuthAction.h"
#include "services/accounts/DeviceAuthState.h"

namespace vantrel {

VANTREL_TYPE(AuthRequestDto, Object,
    FIELD(AppId, "a"),
    FIELD(ClientVersion, "c"),
    FIELD(DeviceLocale, "l"),
    FIELD(DeviceAuthState, "s"),
    FIELD(CurrentLoggedFbUser, "f"),
    FIELD(CurrentLoggedViberUser, "v"),
    FIELD(ActionResults, "r"))

VANTREL_TYPE(FailAuthExtResultDto, Object,
    FIELD(Code, "c"),
    FIELD(Message, "m"))

VANTREL_TYPE(AuthResponseDto, Object,
    FIELD(Actions, "a"),
    FIELD(Fail, "f"))

AuthRequestDto::AuthRequestDto() noexcept = default;
// Defined here because the header only forward-declares the types behind the `Ref` fields.
AuthRequestDto::~AuthRequestDto() = default;
AuthResponseDto::AuthResponseDto() noexcept = default;
AuthResponseDto::~AuthResponseDto() = default;

}
