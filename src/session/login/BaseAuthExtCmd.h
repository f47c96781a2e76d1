#pragma once

#include "base/List.h"
#include "base/Void.h"
#include "net/CmdCallbacks.h"
#include "net/WrapperCmd.h"
#include "session/login/AuthExtCmd.h"

namespace vantrel {

class AuthActionsChain;

/// A command to the authentication service. The service may ask the device to carry out actions and to send their
/// results. So one command can consist of several requests.
class AuthExtFlow : public BaseWrapperCmd {
public:
    void Execute() override;

protected:
    AuthExtFlow(const String& commandName, bool allowErrorPopup)
        : BaseWrapperCmd(commandName), _allowErrorPopup(allowErrorPopup) {}

    /// Sends the request with the results of the previous actions, or with null in the first request. The
    /// implementation must call OnAnswer() when a response arrives, or OnFailure() otherwise.
    virtual void Send(const List<Ref<DeviceAuthActionResult>>& results) = 0;
    void OnAnswer(const Ref<AuthResponseDto>& dto);
    void OnFailure(const Ref<vantrel::FaultDto>& fault);

    /// Called before a request is sent. Subclasses can add data to its envelope `dto`.
    virtual void OnSending(AuthRequestDto& dto) {}
    /// Carries out the actions of a response. Returns false if they finish later.
    virtual bool ProcessResponse(const Ref<AuthResponseDto>& dto);
    /// Called after the command has succeeded. The callbacks of the code that has started the command run after this.
    virtual void OnOk() {}
    virtual void OnError(const Ref<vantrel::FaultDto>& fault) {}
    /// Called if the authentication service has cancelled the command by one of its actions. `fault` has the code 0 and
    /// no message, because the service gives no reason.
    virtual void OnCancelledByService(const Ref<vantrel::FaultDto>& fault) {}
    /// Called after every failure: if the authentication service has refused or cancelled the command, if there was no
    /// valid response, or if the client couldn't carry out an action of the service.
    virtual void OnFailed(const Ref<vantrel::FaultDto>& fault) {}

    /// Shows the error popup. Call this if the authentication service has refused the command. If there was no valid
    /// response, the request has already shown the popup.
    void ShowFault(const Ref<vantrel::FaultDto>& fault) const;

    const bool _allowErrorPopup;

private:
    void ChainFinished(const Ref<AuthActionsChain>& chain);
    void Finish(bool isBroken);
    void Fail(const Ref<vantrel::FaultDto>& fault);

    Ref<AuthResponseDto> _answer;
};

/// A single request to the authentication service. A command can need several of them.
template <class TIn, class TOut>
class AuthExchangeCmd : public AuthExtCmd<AuthExchangeCmd<TIn, TOut>, TIn, TOut> {
public:
    explicit AuthExchangeCmd(const String& method)
        requires(std::is_same_v<TIn, Void>)
        : AuthExchangeCmd::AuthExtCmd(method) {}
    AuthExchangeCmd(const String& method, const Held<TIn>& input)
        requires(!std::is_same_v<TIn, Void>)
        : AuthExchangeCmd::AuthExtCmd(method, input) {}
};

void InitAuthRequest(AuthRequestDto& dto, const List<Ref<DeviceAuthActionResult>>& results);

/// Base class of the commands to the authentication service. Use `Void` if there is no input or output.
template <class Self, class TIn, class TOut>
class BaseAuthExtCmd : public CmdCallbacks<Self, AuthExtFlow> {
public:
    /// The output of the authentication service. It is set when the command has finished.
    Held<TOut> ResultDto{};

protected:
    BaseAuthExtCmd(const String& commandName, bool allowErrorPopup)
        : CmdCallbacks<Self, AuthExtFlow>(commandName, allowErrorPopup) {}

    void Send(const List<Ref<DeviceAuthActionResult>>& results) override {
        using Exchange = AuthExchangeCmd<TIn, TOut>;
        Ref<Exchange> cmd;
        if constexpr (std::is_same_v<TIn, Void>)
            cmd = New<Exchange>(this->Tag());
        else
            cmd = New<Exchange>(this->Tag(), Input);
        InitAuthRequest(*cmd->Request()->Dto, results);
        this->OnSending(*cmd->Request()->Dto);
        if (!this->_allowErrorPopup) cmd->DisableErrorPopup();
        cmd->SwitchNotifierToSyncMode()
            ->IfOk([self = this->This()](const Ref<Exchange>& cmd) {
                if constexpr (!std::is_same_v<TOut, Void>) self->ResultDto = cmd->Response()->Value;
                static_cast<BaseAuthExtCmd&>(*self).OnAnswer(cmd->Response()->Dto);
            })
            ->IfError([self = this->This()](const Ref<Exchange>& cmd) {
                static_cast<BaseAuthExtCmd&>(*self).OnFailure(cmd->Response()->FaultDto);
            })
            ->Execute();
    }

    Held<TIn> Input{};
};

}
