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

/// Sets the callback for uncaught exceptions of threads, pool threads and timers. The callback runs on the thread that
/// failed. The log sets one when the program starts, so that it can record these exceptions. Without a callback, they
/// are printed to the standard error stream.
void SetThreadFailureHandler(Action<const ExceptionRef&> handler);
/// Runs work. If the work throws, passes the exception to the callback of SetThreadFailureHandler().
void RunGuarded(const Action<>& work) noexcept;

}
