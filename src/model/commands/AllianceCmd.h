#pragma once

#include "base/Clone.h"
#include "model/commands/AllianceEnvelope.h"
#include "net/CmdRecords.h"
#include "services/game/BaseGameCmd.h"
#include "services/game/GameRequest.h"
#include "services/game/GameResponse.h"

namespace vantrel {

/// A request about the player's alliance. It goes to the alliance's own segment.
class BaseAllianceRequest : public GameRequest {
public:
    using GameRequest::GameRequest;

    /// The player's when it was sent.
    int64_t AllianceId = 0;

protected:
    void OnSending() override;
    virtual Ref<AllianceRequestDto> NewDto() const { return New<AllianceRequestDto>(); }
};

/// With the input of a command: its own copy, as the caller may go on changing his.
template <class T>
class AllianceRequestOf : public BaseAllianceRequest {
public:
    AllianceRequestOf(const String& method, const Held<T>& value) : BaseAllianceRequest(method), Value(Clone(value)) {}

    const Held<T> Value;

protected:
    Ref<AllianceRequestDto> NewDto() const override {
        const auto dto = New<AllianceRequestDtoOf<T>>();
        dto->Value = Value;
        return dto;
    }
};
template <>
class AllianceRequestOf<Void> : public BaseAllianceRequest {
public:
    using BaseAllianceRequest::BaseAllianceRequest;
};

class AllianceResponse : public GameResponse {
public:
    int64_t AllianceId = 0;
    Ref<AllianceResponseDto> Dto;
    /// The state is the server's now. If not, the command must make its change itself.
    bool FullAllianceRefresh = false;

protected:
    void OnJsonOk() override;
    virtual const TypeInfo& DtoType() const { return AllianceResponseDto::ThisType; }
    virtual void TakeValue() {}
};

/// With the output of a command.
template <class T>
class AllianceResponseOf : public AllianceResponse {
public:
    Held<T> Value{};

protected:
    const TypeInfo& DtoType() const override { return AllianceResponseDtoOf<T>::ThisType; }
    void TakeValue() override { Value = static_cast<const AllianceResponseDtoOf<T>&>(*Dto).Value; }
};
template <>
class AllianceResponseOf<Void> : public AllianceResponse {};

class BaseAllianceCmd : public BaseGameCmd {
public:
    BaseAllianceCmd() { EventCategory = vantrel::EventCategory::Alliance; }

protected:
    /// The alliance's state is the server's.
    virtual void OnOkFull() {}
    /// It is the client's own, and lacks what the command has changed.
    virtual void OnOkPartial() {}

    bool InitJsonOnOk() final;
    void OnOk() final;
    Ref<AllianceResponse> Response() const noexcept;
};

/// A command about the player's alliance. It waits for no other, and changes nothing before the answer. `Void` stands
/// for a missing input or output:
///
///     class RefuseRequestCmd : public AllianceCmd<RefuseRequestCmd, int64_t, Void> {
///     public:
///         explicit RefuseRequestCmd(int64_t userId) : AllianceCmd("Alliance.RefuseRequest", userId) {}
///     protected:
///         void OnOkPartial() override { AppModel::EditUser().Alliance()... }
///     };
template <class Self, class TIn, class TOut>
class AllianceCmd
    : public CmdInput<TIn, AllianceRequestOf<TIn>,
                      RefreshCmdOutput<TOut, GameCmdOf<Self, AllianceRequestOf<TIn>, AllianceResponseOf<TOut>,
                                                       BaseAllianceCmd>>> {
protected:
    using AllianceCmd::CmdInput::CmdInput;
};

}
