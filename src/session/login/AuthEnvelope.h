#pragma once

#include "base/List.h"
#include "base/Object.h"
#include "base/Register.h"
#include "base/String.h"

namespace vantrel {

class DeviceAuthAction;
class DeviceAuthActionResult;
class DeviceAuthState;
class FacebookCredentials;
class ViberCredentials;

// Each request to the authentication service is wrapped in an envelope with the device's accounts. The envelope of the
// response contains actions that change these accounts.

class AuthRequestDto : public Object {
    VANTREL_OBJECT(AuthRequestDto)
    int32_t AppId = 0;
    String ClientVersion;
    String DeviceLocale;
    Ref<vantrel::DeviceAuthState> DeviceAuthState;
    Ref<FacebookCredentials> CurrentLoggedFbUser;
    Ref<ViberCredentials> CurrentLoggedViberUser;
    List<Ref<DeviceAuthActionResult>> ActionResults;

    AuthRequestDto() noexcept;
    ~AuthRequestDto() override;
};

template <class T>
class AuthRequestDtoOf : public AuthRequestDto {
    VANTREL_OBJECT(AuthRequestDtoOf)
    Held<T> Value{};
};
VANTREL_TEMPLATE_TYPE((class T), AuthRequestDtoOf, (T), AuthRequestDto,
    FIELD(Value, "o"))

class FailAuthExtResultDto : public Object {
    VANTREL_OBJECT(FailAuthExtResultDto)
    int32_t Code = 0;
    String Message;
};

class AuthResponseDto : public Object {
    VANTREL_OBJECT(AuthResponseDto)
    /// The actions that the client must carry out, in the order of this list.
    List<Ref<DeviceAuthAction>> Actions;
    /// The reason for a refusal, or null if the authentication service hasn't refused the request.
    Ref<FailAuthExtResultDto> Fail;

    AuthResponseDto() noexcept;
    ~AuthResponseDto() override;
};

template <class T>
class AuthResponseDtoOf : public AuthResponseDto {
    VANTREL_OBJECT(AuthResponseDtoOf)
    Held<T> Value{};
};
VANTREL_TEMPLATE_TYPE((class T), AuthResponseDtoOf, (T), AuthResponseDto,
    FIELD(Value, "o"))

}
