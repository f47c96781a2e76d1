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

/// Carries out the actions that the authentication service requests.
class IAuthActionsProcessor : public Interface {
public:
    /// Carries out the action. Must then call `Next` or `Break` of the chain, either at once or later.
    virtual void Process(const Ref<DeviceAuthAction>& action, const Ref<AuthActionsChain>& chain) = 0;
    virtual void RestoreState() = 0;
    virtual void SaveState() = 0;
};

/// Carries out the actions of a response of the authentication service, one after the other. Different threads may
/// continue the chain, but only one at a time.
class AuthActionsChain : public Object {
public:
    using Callback = Action<const Ref<AuthActionsChain>&>;

    AuthActionsChain(Ref<IAuthActionsProcessor> processor, const List<Ref<DeviceAuthAction>>& actions);
    ~AuthActionsChain() override;

    // Each callback can be set only once.
    void SetOnOk(Callback callback) { Set(_okCallback, std::move(callback)); }
    void SetOnBreak(Callback callback) { Set(_breakCallback, std::move(callback)); }

    /// Starts the chain or finishes the current action. `result` is the action's result, or null if there is none.
    void Next(const Ref<DeviceAuthActionResult>& result = nullptr);
    /// Inserts actions after the current one.
    void Extend(const List<Ref<DeviceAuthAction>>& actions);
    /// Ends the chain early. Undoes its changes of the accounts if `restore` is true, and stores them otherwise.
    void Break(bool restore);
    /// Ends the chain with an error and undoes its changes.
    void Fail(const Ref<FaultDto>& failure);

    bool IsBreak() const noexcept { return _break; }
    const Ref<FaultDto>& Failure() const noexcept { return _failure; }
    bool HasResults() const noexcept { return _results.Count() > 0; }
    /// Returns the results of the actions. Throws if the chain isn't finished yet.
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
