#pragma once

#include "base/List.h"
#include "base/Void.h"
#include "net/CmdCallbacks.h"
#include "net/WrapperCmd.h"
#include "session/login/AuthExtCmd.h"

namespace vantrel {

class AuthActionsChain;

/// A command to the authentication service as its callers see it. Behind it are as many requests as it takes until the
/// service wants no more answers to what it had the device do.
class AuthExtFlow : public BaseWrapperCmd {
public:
    void Execute() override;

protected:
    AuthExtFlow(const String& commandName, bool allowErrorPopup)
        : BaseWrapperCmd(commandName), _allowErrorPopup(allowErrorPopup) {}

    /// Sends the request once more; its end goes to one of the two below.
    virtual void Send(const List<Ref<DeviceAuthActionResult>>& results) = 0;
    void OnAnswer(const Ref<AuthResponseDto>& dto);
    void OnFailure(const Ref<vantrel::FaultDto>& fault);

    /// The last step before a request goes out.
    virtual void OnSending(AuthRequestDto& dto) {}
    /// Carries out the actions of an answer. False when that ends later.
    virtual bool ProcessResponse(const Ref<AuthResponseDto>& dto);
    /// The command succeeded, its callers aren't told yet.
    virtual void OnOk() {}
    virtual void OnError(const Ref<vantrel::FaultDto>& fault) {}
    /// The service took the command back, without a word of its own.
    virtual void OnTakenBack(const Ref<vantrel::FaultDto>& fault) {}
    /// However it failed, also when only the service's actions couldn't be carried out.
    virtual void OnFailed(const Ref<vantrel::FaultDto>& fault) {}

    /// An answer that refuses is none to the request, which tells only of its own failures.
    void Tell(const Ref<vantrel::FaultDto>& fault) const;

    const bool _allowErrorPopup;

private:
    void ChainFinished(const Ref<AuthActionsChain>& chain);
    void Finish(bool isBroken);
    void Fail(const Ref<vantrel::FaultDto>& fault);

    Ref<AuthResponseDto> _answer;
};

/// One of its requests.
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

/// Base of the commands to the authentication service; `Void` stands for a missing record.
template <class Self, class TIn, class TOut>
class BaseAuthExtCmd : public CmdCallbacks<Self, AuthExtFlow> {
public:
    /// What the service answered, once the command is through.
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
