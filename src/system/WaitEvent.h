#pragma once

#include <condition_variable>
#include <cstdint>
#include <mutex>

namespace vantrel {

/// Lets threads wait for one another. Once set, it lets everybody through until it is reset.
class WaitEvent {
public:
    explicit WaitEvent(bool set = false) : _set(set) {}
    WaitEvent(const WaitEvent&) = delete;
    WaitEvent& operator=(const WaitEvent&) = delete;

    void Set();
    void Reset();
    void Wait();
    /// False when the time ran out.
    bool Wait(int64_t milliseconds);

private:
    std::mutex _mutex;
    std::condition_variable _changed;
    bool _set;
};

}
