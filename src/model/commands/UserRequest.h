#pragma once

#include <type_traits>

#include "base/Clone.h"
#include "model/commands/RequestDto.h"
#include "services/game/GameRequest.h"

namespace vantrel {

/// A request that also keeps the player's state up to date. It tells the server which version of the state the client
/// has, so that the response can contain a newer one.
class UserRequest : public GameRequest {
public:
    using GameRequest::GameRequest;

    /// The data that is sent, or null before the request is sent. It also contains small actions of the player, such as
    /// reading a message. If the request fails, the next request contains these actions.
    Ref<RequestDto> Dto;

protected:
    void OnSending() override;
    virtual Ref<RequestDto> NewDto() const { return New<RequestDto>(); }
};

/// A request that contains the input of a command. The constructor copies the input, so later changes of the original
/// have no effect on the request.
template <class T>
class UserRequestOf : public UserRequest {
    static_assert(!std::is_base_of_v<RequestDto, T>, "the envelope is put around the input");

public:
    UserRequestOf(const String& method, const Held<T>& value) : UserRequest(method), Value(Clone(value)) {}

    Held<T> Value;

protected:
    Ref<RequestDto> NewDto() const override {
        const auto dto = New<RequestDtoOf<T>>();
        dto->Value = Value;
        return dto;
    }
};
template <>
class UserRequestOf<Void> : public UserRequest {
public:
    using UserRequest::UserRequest;
};

}
