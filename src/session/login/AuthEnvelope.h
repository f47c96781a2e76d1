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

// Around what a command of the authentication service sends and gets travels what the device knows of its accounts, and
// what it shall do about them.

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
VANTREL_TEMPLATE_TYPE((class T), AuthRequestDtoOf, (T), AuthRequestDto, nullptr,
    FIELD(Value, "o"))

class FailAuthExtResultDto : public Object {
    VANTREL_OBJECT(FailAuthExtResultDto)
    int32_t Code = 0;
    String Message;
};

class AuthResponseDto : public Object {
    VANTREL_OBJECT(AuthResponseDto)
    /// To be carried out in their order.
    List<Ref<DeviceAuthAction>> Actions;
    /// Why the service refused; absent when it didn't.
    Ref<FailAuthExtResultDto> Fail;

    AuthResponseDto() noexcept;
    ~AuthResponseDto() override;
};

template <class T>
class AuthResponseDtoOf : public AuthResponseDto {
    VANTREL_OBJECT(AuthResponseDtoOf)
    Held<T> Value{};
};
VANTREL_TEMPLATE_TYPE((class T), AuthResponseDtoOf, (T), AuthResponseDto, nullptr,
    FIELD(Value, "o"))

}
