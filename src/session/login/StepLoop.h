#pragma once

#include <atomic>
#include <cstdint>

namespace vantrel {

/// Runs asynchronous steps one after the other. Each step calls Next() when it is finished, either directly or later
/// from any thread. Even many steps that finish at once can't overflow the stack, because a loop starts them instead of
/// nested calls.
class StepLoop {
public:
    /// Calls `step`. If a step is still running, Next() returns at once, and the function of that step is called again
    /// later. So always pass the same function. It must find out on its own what to do next, for example with a
    /// counter.
    template <class Step>
    void Next(Step step) {
        // If a step is still running, only set the state `NextRequested` and return. The call of Next() that has
        // started the running step then starts another one in its loop below.
        if (_state.exchange(NextRequested, std::memory_order_acq_rel) != Idle) return;
        do {
            _state.store(Running, std::memory_order_release);
            step();
        } while (_state.exchange(Idle, std::memory_order_acq_rel) == NextRequested);
    }

private:
    enum State : uint8_t { Idle, Running, NextRequested };
    std::atomic<State> _state = Idle;
};

}
