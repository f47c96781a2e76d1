#include "session/login/AuthActionsChain.h"

#include "base/Exception.h"
#include "net/FaultDto.h"
#include "services/accounts/DeviceAuthAction.h"

namespace vantrel {

AuthActionsChain::AuthActionsChain(Ref<IAuthActionsProcessor> processor, const List<Ref<DeviceAuthAction>>& actions)
    : _processor(std::move(processor)), _actions(actions.Clone()) {
    if (!_processor) throw ArgumentNullException("processor");
    if (!_actions || _actions.Count() == 0) throw ArgumentException("actions");
}

AuthActionsChain::~AuthActionsChain() = default;

void AuthActionsChain::Set(Callback& place, Callback callback) {
    if (place) throw InvalidOperationException("Callback already set");
    place = std::move(callback);
}

void AuthActionsChain::CheckNotDone() const {
    if (_done) throw InvalidOperationException("This result already done!");
}

const List<Ref<DeviceAuthActionResult>>& AuthActionsChain::Results() const {
    if (!_done) throw InvalidOperationException("This result not done yet!");
    return _results;
}

void AuthActionsChain::Next(const Ref<DeviceAuthActionResult>& result) {
    CheckNotDone();
    if (result) _results.Add(result);
    const Ref held(this);
    _loop.Next([this] { Step(); });
}

/// Starts the next action, which calls Next() when it is finished. After the last action, stores the changes of the
/// accounts and reports the success.
void AuthActionsChain::Step() {
    if (_done) return;
    if (_currentActionIndex < _actions.Count()) {
        const auto action = _actions[_currentActionIndex++];
        try {
            _processor->Process(action, this);
        } catch (const std::exception&) {
            // Process() throws if an action of the service lacks some data. Then end the chain with an error, because
            // the command that has started the chain would wait forever otherwise.
            if (!_done) Fail(New<FaultDto>(ExceptionRef::Current()));
        }
        return;
    }

    _done = true;
    _processor->SaveState();
    // Release both callbacks, because they keep the command alive that has started this chain. If this command also
    // keeps the chain alive, neither would ever be deleted.
    const auto callback = std::exchange(_okCallback, nullptr);
    _breakCallback = nullptr;
    callback.SafeInvoke(this);
}

void AuthActionsChain::Extend(const List<Ref<DeviceAuthAction>>& actions) {
    CheckNotDone();
    if (!actions) return;
    int32_t index = _currentActionIndex;
    for (const auto& action : actions) _actions.Insert(index++, action);
}

void AuthActionsChain::Break(bool restore) {
    CheckNotDone();
    const Ref held(this);  // the callback may release the last other reference to this chain
    _done = _break = true;
    if (restore)
        _processor->RestoreState();
    else
        _processor->SaveState();
    const auto callback = std::exchange(_breakCallback, nullptr);
    _okCallback = nullptr;
    callback.SafeInvoke(this);
}

void AuthActionsChain::Fail(const Ref<FaultDto>& failure) {
    _failure = failure;
    Break(/*restore=*/true);
}

}
