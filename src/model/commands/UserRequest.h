#pragma once

#include <type_traits>

#include "base/Clone.h"
#include "model/commands/RequestDto.h"
#include "services/game/GameRequest.h"

namespace vantrel {

/// A request about the player's state, which travels in its envelope.
class UserRequest : public GameRequest {
public:
    using GameRequest::GameRequest;

    /// Absent until the request is on its way. What it took along is in here until the server has it, or has it back.
    Ref<RequestDto> Dto;

protected:
    void OnSending() override;
    virtual Ref<RequestDto> NewDto() const { return New<RequestDto>(); }
};

/// With the input of a command: its own copy, as the caller may go on changing his.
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
