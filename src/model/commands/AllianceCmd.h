#pragma once

#include "base/Clone.h"
#include "model/commands/AllianceEnvelope.h"
#include "net/CmdRecords.h"
#include "services/game/BaseGameCmd.h"
#include "services/game/GameRequest.h"
#include "services/game/GameResponse.h"

namespace vantrel {

/// A request about the player's alliance. It is sent to the segment of the game server that stores the alliance.
class BaseAllianceRequest : public GameRequest {
public:
    using GameRequest::GameRequest;

    /// The player's alliance at the time when the request was sent.
    int64_t AllianceId = 0;
    /// The revision of the alliance's data that the client had at this time.
    int64_t KnownRevision = 0;

protected:
    void OnSending() override;
    virtual Ref<AllianceRequestDto> NewDto() const { return New<AllianceRequestDto>(); }
};

/// An alliance request with the input of a command. It contains a copy of the input, so changes of the original have no
/// effect on the request.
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
    int64_t AllianceId = 0, KnownRevision = 0;  // from the request
    Ref<AllianceResponseDto> Dto;
    /// True if the server has sent the complete alliance, which already contains the command's change. If false, the
    /// command must apply its change to the client's copy of the alliance.
    bool FullAllianceRefresh = false;

protected:
    void OnJsonOk() override;
    virtual const TypeInfo& DtoType() const { return AllianceResponseDto::ThisType; }
    virtual void TakeValue() {}
};

/// An alliance response with the output of a command.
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
    /// Called after the server has sent the complete alliance, which already contains the command's change.
    virtual void OnOkFull() {}
    /// Called if the command has succeeded, but the server hasn't sent the alliance's new state. The command must then
    /// apply its change to the client's copy of the alliance.
    virtual void OnOkPartial() {}

    bool InitJsonOnOk() final;
    void OnOk() final;
    Ref<AllianceResponse> Response() const noexcept;
};

/// A command about the player's alliance. It runs independently of other commands, and changes nothing before the
/// server has answered. Use `Void` if there is no input or output:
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
