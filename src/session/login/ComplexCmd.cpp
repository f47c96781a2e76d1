#include "session/login/ComplexCmd.h"

#include "core/GlobalEvents.h"
#include "core/LogManager.h"
#include "core/MainThread.h"
#include "core/StaticEvent.h"
#include "services/accounts/LoginParams.h"

namespace vantrel {

namespace {

constinit Logger Log("ComplexCmd");

}

ComplexCmd::ComplexCmd(const List<Step>& steps) : WrapperCmd("ComplexCmd"), _steps(steps.Clone()) {}

void ComplexCmd::Execute() {
    const Ref held(this);
    Notifier.OnStarting();
    Handle(nullptr);
}

void ComplexCmd::Stop(Action<> callback) {
    const std::lock_guard lock(_mutex);
    _stopCallback = std::move(callback);
}

/// Calls the callback of Stop() on the main thread. It usually starts the next login. If it throws, no login would run
/// any more, so the game restarts.
bool ComplexCmd::TryStop() {
    Action<> callback;
    {  // Release the lock before the callback runs.
        const std::lock_guard lock(_mutex);
        if (!_stopCallback) return false;
        callback = std::exchange(_stopCallback, nullptr);
    }
    _steps.Clear();
    try {
        MainThread::DispatchOrEnqueue("ComplexCmd.Stop", callback);
    } catch (const std::exception&) {
        Log.Error("Error at execution callback! Restarting...", ExceptionRef::Current());
        StaticEvent::DispatchEnqueue(GlobalEventRestartRequest{LoginParams::Default()});
    }
    return true;
}

void ComplexCmd::Handle(const ExceptionRef& failure) {
    const Ref held(this);
    if (TryStop()) return;
    if (failure) return Fail(failure);
    _loop.Next([this] { RunStep(); });
}

/// Starts the next step. After the last one, reports the success.
void ComplexCmd::RunStep() {
    if (TryStop()) return;
    if (_next == _steps.Count()) {
        _steps.Clear();
        Notifier.OnOk();
        Notifier.OnFinished();
        return;
    }
    const Step step = _steps[_next++];
    try {
        // The callback keeps this command alive until the step is finished.
        step([held = Ref(this)](const ExceptionRef& failure) { held->Handle(failure); });
    } catch (const std::exception&) {
        Fail(ExceptionRef::Current());
    }
}

/// Ends the sequence because a step has failed. `failure` isn't always an error. For example, a login ends early if the
/// player must enter a password first. Such a `CreatedWithStacktraceException` has `MustBeLogged` = false.
void ComplexCmd::Fail(const ExceptionRef& failure) {
    const auto* earlyEnd = failure.As<CreatedWithStacktraceException>();
    if (!earlyEnd || earlyEnd->MustBeLogged) Log.Error("Step error", failure);
    if (TryStop()) return;
    _steps.Clear();  // releases the objects that the steps refer to
    FaultDto = New<vantrel::FaultDto>(failure);
    Notifier.OnError();
    Notifier.OnFinished();
}

}
