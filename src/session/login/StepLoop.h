#pragma once

#include <atomic>
#include <cstdint>

namespace vantrel {

/// Runs asynchronous steps one after the other. Each step requests the next one, either directly or later from any
/// thread. Steps that finish at once run in a loop, so they don't fill the stack.
class StepLoop {
public:
    /// Runs `step`. Each time the step calls Next(), it runs again. All calls must pass the same step.
    template <class Step>
    void Next(Step step) {
        // If a step is still running, only request the next one. The loop below starts it when the running step has
        // returned.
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
