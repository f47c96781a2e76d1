#pragma once

#include "base/Action.h"

namespace vantrel {

class ExceptionRef;

/// The pool that runs work off the calling thread. It grows while all its threads are busy, so that work never waits
/// behind work that is blocked.
class IThreads : public Interface {
public:
    virtual void Run(Action<> work) = 0;
};

/// A small number for the calling thread, for logs. The first thread that asks is 1.
int32_t CurrentThreadNumber();

/// Called with what work on a pool thread, a thread of its own or a timer let through, on that thread. Logging sets
/// it; until then such failures go to the standard error stream.
void SetThreadFailureHandler(Action<const ExceptionRef&> handler);
/// Runs work as a thread's entry does: what it throws goes to the handler above.
void RunGuarded(const Action<>& work) noexcept;

}
