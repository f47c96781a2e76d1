#pragma once

#include "base/Action.h"
#include "base/Exception.h"
#include "base/List.h"
#include "base/Void.h"
#include "net/WrapperCmd.h"
#include "session/login/StepLoop.h"

namespace vantrel {

/// Ends a sequence of steps for a reason that isn't a fault, for example to ask the player something.
class CreatedWithStacktraceException : public Exception {
public:
    explicit CreatedWithStacktraceException(String message, bool mustBeLogged, ExceptionRef inner = nullptr)
        : Exception(std::move(message), std::move(inner)), MustBeLogged(mustBeLogged) {}
    VANTREL_EXCEPTION("Assets.Core.Model.Login.CreatedWithStacktraceException")

    const bool MustBeLogged;
};

/// Steps one after the other as one command. Each gets a callback that it calls once when it is through, with what went
/// wrong or nothing; the first failure ends the sequence.
class ComplexCmd : public WrapperCmd<ComplexCmd, Void, Void> {
public:
    using Callback = Action<const ExceptionRef&>;
    using Step = Action<const Callback&>;

    explicit ComplexCmd(const List<Step>& steps);

    void Execute() override;
    /// Ends the sequence with the current step. `callback` runs on the main thread then, in place of all others.
    void Stop(Action<> callback);

private:
    void Handle(const ExceptionRef& failure);
    void RunStep();
    void Fail(const ExceptionRef& failure);
    /// Whether the sequence was told to stop, and has.
    bool TryStop();

    List<Step> _steps;
    int32_t _next = 0;
    StepLoop _loop;
    std::mutex _mutex;  // of the stop callback
    Action<> _stopCallback;
};

}
