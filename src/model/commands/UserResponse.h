#pragma once

#include "model/commands/ResponseDto.h"
#include "services/game/GameResponse.h"

namespace vantrel {

/// The response to a `UserRequest`. Besides the command's output, it can contain a newer version of the player's state,
/// which replaces the client's version.
class UserResponse : public GameResponse {
public:
    Ref<ResponseDto> Dto;
    /// True if the player's state already contains the command's change, usually because the server has sent the
    /// complete state. If false, the command must change the client's state itself.
    bool FullUserRefresh = false;
    /// True if the server has executed the request, even if the client fails to process the response.
    bool IsAccepted = false;

protected:
    void OnJsonOk() override;
    void OnJsonError(const Ref<GameRequest>& request) override;
    virtual const TypeInfo& DtoType() const { return ResponseDto::ThisType; }
    virtual void TakeValue() {}
};

/// A response that contains the output of a command.
template <class T>
class UserResponseOf : public UserResponse {
public:
    Held<T> Value{};

    void InitFromCache(Held<T> value) { Value = std::move(value); }

protected:
    const TypeInfo& DtoType() const override { return ResponseDtoOf<T>::ThisType; }
    void TakeValue() override { Value = static_cast<const ResponseDtoOf<T>&>(*Dto).Value; }
};
template <>
class UserResponseOf<Void> : public UserResponse {};

}
