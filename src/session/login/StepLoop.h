#pragma once

#include <atomic>
#include <cstdint>

namespace vantrel {

/// Runs steps that end at some time, on some thread, one after the other. Each asks for the next one, from inside of
/// itself or later; a run of steps that end at once is a loop and no deep call.
class StepLoop {
public:
    /// `step` runs the next step. It may end the chain, and then asks no more.
    template <class Step>
    void Next(Step step) {
        if (_state.exchange(Asked, std::memory_order_acq_rel) == Running) return;  // whoever runs the step goes on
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
