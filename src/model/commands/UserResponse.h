#pragma once

#include "model/commands/ResponseDto.h"
#include "services/game/GameResponse.h"

namespace vantrel {

/// The answer to a request about the player's state, which it brings up to date.
class UserResponse : public GameResponse {
public:
    Ref<ResponseDto> Dto;
    /// The state is the server's now. If not, the command must make its change itself.
    bool FullUserRefresh = false;
    /// The server has done what it was asked for, whatever becomes of its answer here.
    bool IsAccepted = false;

protected:
    void OnJsonOk() override;
    void OnJsonError(const Ref<GameRequest>& request) override;
    virtual const TypeInfo& DtoType() const { return ResponseDto::ThisType; }
    virtual void TakeValue() {}
};

/// With the output of a command.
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
