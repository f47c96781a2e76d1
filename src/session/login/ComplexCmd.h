#pragma once

#include "base/Action.h"
#include "base/Exception.h"
#include "base/List.h"
#include "base/Void.h"
#include "net/WrapperCmd.h"
#include "session/login/StepLoop.h"

namespace vantrel {

/// A step throws this exception to end its sequence early. If `MustBeLogged` is false, this isn't an error: for
/// example, the player must answer a question first.
class CreatedWithStacktraceException : public Exception {
public:
    explicit CreatedWithStacktraceException(String message, bool mustBeLogged, ExceptionRef inner = nullptr)
        : Exception(std::move(message), std::move(inner)), MustBeLogged(mustBeLogged) {}
    VANTREL_EXCEPTION("Assets.Core.Model.Login.CreatedWithStacktraceException")

    const bool MustBeLogged;
};

/// Runs several steps one after the other. Each step receives a callback. It must call this callback exactly once when
/// it is finished, with the error or with null. The first error ends the sequence.
class ComplexCmd : public WrapperCmd<ComplexCmd, Void, Void> {
public:
    using Callback = Action<const ExceptionRef&>;
    using Step = Action<const Callback&>;

    explicit ComplexCmd(const List<Step>& steps);

    void Execute() override;
    /// Ends the sequence after the current step. Then only calls `callback`, on the main thread. The callbacks for
    /// success and errors aren't called any more.
    void Stop(Action<> callback);

private:
    void Handle(const ExceptionRef& failure);
    void RunStep();
    void Fail(const ExceptionRef& failure);
    /// If Stop() was called, ends the sequence and returns true. Otherwise returns false.
    bool TryStop();

    List<Step> _steps;
    int32_t _next = 0;
    StepLoop _loop;
    std::mutex _mutex;  // protects the stop callback
    Action<> _stopCallback;
};

}
