#include "session/login/AuthEnvelope.h"

#include "services/accounts/DeviceAuthAction.h"
#include "services/accounts/DeviceAuthState.h"

namespace vantrel {

VANTREL_TYPE(AuthRequestDto, Object, nullptr,
    FIELD(AppId, "a"),
    FIELD(ClientVersion, "c"),
    FIELD(DeviceLocale, "l"),
    FIELD(DeviceAuthState, "s"),
    FIELD(CurrentLoggedFbUser, "f"),
    FIELD(CurrentLoggedViberUser, "v"),
    FIELD(ActionResults, "r"))

VANTREL_TYPE(FailAuthExtResultDto, Object, nullptr,
    FIELD(Code, "c"),
    FIELD(Message, "m"))

VANTREL_TYPE(AuthResponseDto, Object, nullptr,
    FIELD(Actions, "a"),
    FIELD(Fail, "f"))

AuthRequestDto::AuthRequestDto() noexcept = default;
AuthRequestDto::~AuthRequestDto() = default;
AuthResponseDto::AuthResponseDto() noexcept = default;
AuthResponseDto::~AuthResponseDto() = default;

}
