#pragma once

#include "base/Action.h"
#include "base/List.h"
#include "base/Object.h"
#include "session/login/StepLoop.h"

namespace vantrel {

class AuthActionsChain;
class DeviceAuthAction;
class DeviceAuthActionResult;
class FaultDto;

/// Carries out what the authentication service asks of the device.
class IAuthActionsProcessor : public Interface {
public:
    /// Has to call the chain's `Next` or `Break`, now or later.
    virtual void Process(const Ref<DeviceAuthAction>& action, const Ref<AuthActionsChain>& chain) = 0;
    virtual void RestoreState() = 0;
    virtual void SaveState() = 0;
};

/// The actions of one answer of the authentication service, one after the other. One thread at a time goes on with it.
class AuthActionsChain : public Object {
public:
    using Callback = Action<const Ref<AuthActionsChain>&>;

    AuthActionsChain(Ref<IAuthActionsProcessor> processor, const List<Ref<DeviceAuthAction>>& actions);
    ~AuthActionsChain() override;

    // Each can be set once.
    void SetOnOk(Callback callback) { Set(_okCallback, std::move(callback)); }
    void SetOnBreak(Callback callback) { Set(_breakCallback, std::move(callback)); }

    /// Starts the chain, or ends the current action, with its result if there is one.
    void Next(const Ref<DeviceAuthActionResult>& result = nullptr);
    /// Inserts actions that come right after the current one.
    void Extend(const List<Ref<DeviceAuthAction>>& actions);
    /// Ends the chain early. `restore` drops what it has changed.
    void Break(bool restore);
    /// Ends the chain and drops what it has changed, for the device can't do as it is asked.
    void Fail(const Ref<FaultDto>& failure);

    bool IsBreak() const noexcept { return _break; }
    const Ref<FaultDto>& Failure() const noexcept { return _failure; }
    bool HasResults() const noexcept { return _results.Count() > 0; }
    /// Throws until the chain is done.
    const List<Ref<DeviceAuthActionResult>>& Results() const;

private:
    void Set(Callback& place, Callback callback);
    void CheckNotDone() const;
    void Step();

    const Ref<IAuthActionsProcessor> _processor;
    List<Ref<DeviceAuthAction>> _actions;
    List<Ref<DeviceAuthActionResult>> _results = List<Ref<DeviceAuthActionResult>>::New();
    Callback _okCallback;
    Callback _breakCallback;
    int32_t _currentActionIndex = 0;
    bool _done = false;
    bool _break = false;
    Ref<FaultDto> _failure;
    StepLoop _loop;
};

}
