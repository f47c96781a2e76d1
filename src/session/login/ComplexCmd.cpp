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

bool ComplexCmd::TryStop() {
    Action<> callback;
    {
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
        // The callback holds this command until the step is finished.
        step([held = Ref(this)](const ExceptionRef& failure) { held->Handle(failure); });
    } catch (const std::exception&) {
        Fail(ExceptionRef::Current());
    }
}

void ComplexCmd::Fail(const ExceptionRef& failure) {
    const auto* ending = failure.As<CreatedWithStacktraceException>();
    if (!ending || ending->MustBeLogged) Log.Error("Step error", failure);
    if (TryStop()) return;
    _steps.Clear();  // the steps hold references to their creator
    FaultDto = New<vantrel::FaultDto>(failure);
    Notifier.OnError();
    Notifier.OnFinished();
}

}
