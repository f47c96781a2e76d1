#pragma once

#include <atomic>
#include <cstdint>

namespace vantrel {

/// Runs asynchronous steps one after the other. Each step requests the next one, either directly or later from any
/// thread. Steps that finish at once run in a loop, so they don't fill the stack.
class StepLoop {
public:
    /// `step` runs the next step. If it doesn't call Next() again, the loop ends.
    template <class Step>
    void Next(Step step) {
        // If a step is still running, only request the next one. The loop that runs the current step starts it.
        if (_state.exchange(Asked, std::memory_order_acq_rel) == Running) return;
        do {
            _state.store(Running, std::memory_order_release);
            step();
        } while (_state.exchange(Waiting, std::memory_order_acq_rel) == Asked);
    }

private:
    enum State : uint8_t { Waiting, Running, Asked };
    std::atomic<State> _state = Waiting;
};

}
