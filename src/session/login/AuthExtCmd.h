#pragma once

#include "session/login/AuthCmd.h"
#include "session/login/AuthEnvelope.h"

namespace vantrel {

/// A request whose envelope (`Dto`) contains the input of the command and the device's accounts. The envelope is
/// converted to JSON only when the request is sent, because the accounts are added after the command was created.
class AuthExtRequest : public AuthRequest {
public:
    AuthExtRequest(const String& method, Ref<AuthRequestDto> dto) : AuthRequest(method), Dto(std::move(dto)) {}

    const Ref<AuthRequestDto> Dto;

protected:
    void OnSending() override;
};

template <class T>
class AuthExtRequestOf : public AuthExtRequest {
    static_assert(!std::is_base_of_v<AuthRequestDto, T>, "The input travels in an envelope of its own");

public:
    AuthExtRequestOf(const String& method, const Held<T>& value) : AuthExtRequest(method, New<AuthRequestDtoOf<T>>()) {
        static_cast<AuthRequestDtoOf<T>&>(*Dto).Value = Clone(value);
    }
};
template <>
class AuthExtRequestOf<Void> : public AuthExtRequest {
public:
    explicit AuthExtRequestOf(const String& method) : AuthExtRequest(method, New<AuthRequestDto>()) {}
};

template <class T>
class AuthExtResponseOf : public OrvandiServiceResponse {
public:
    Ref<AuthResponseDtoOf<T>> Dto;
    Held<T> Value{};
    const Held<T>& Output() const noexcept { return Value; }

protected:
    void OnJsonOk() override {
        ParseJson(*TypeOf<AuthResponseDtoOf<T>>, &Dto);
        if (Dto) Value = Dto->Value;
    }
};
template <>
class AuthExtResponseOf<Void> : public JsonResponseOf<AuthResponseDto, OrvandiServiceResponse> {};

/// A command to the authentication service that may change the device's accounts. If the service refuses the request,
/// the command still calls IfOk(), because a response has arrived. So check `Fail` of the response there.
template <class Self, class TIn, class TOut>
class AuthExtCmd : public CmdRecords<TIn, TOut, AuthExtRequestOf<TIn>,
                                     OrvandiServiceCmdOf<Self, AuthExtRequestOf<TIn>, AuthExtResponseOf<TOut>>> {
protected:
    using AuthExtCmd::CmdRecords::CmdRecords;
};

}
