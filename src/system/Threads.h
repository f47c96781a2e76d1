#pragma once

#include "base/Action.h"

namespace vantrel {

class ExceptionRef;

/// A thread pool. It starts another thread if all threads are busy, so that work never waits for other work.
class IThreads : public Interface {
public:
    virtual void Run(Action<> work) = 0;
};

/// Returns a small number that identifies the calling thread in the log. The first thread that calls this function gets
/// 1.
int32_t CurrentThreadNumber();

/// Sets the callback for exceptions that work on a `Thread`, a pool thread or a timer didn't catch. It is called on the
/// thread that failed. The log sets this handler at the start. Without a handler, exceptions are printed to the
/// standard error stream.
void SetThreadFailureHandler(Action<const ExceptionRef&> handler);
/// Runs work and passes its exceptions to the failure handler.
void RunGuarded(const Action<>& work) noexcept;

}
