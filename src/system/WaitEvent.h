#pragma once

#include <condition_variable>
#include <cstdint>
#include <mutex>

namespace vantrel {

/// Lets threads wait until another thread calls Set(). After that, Wait() returns at once, until Reset() is called.
class WaitEvent {
public:
    explicit WaitEvent(bool set = false) : _set(set) {}
    WaitEvent(const WaitEvent&) = delete;
    WaitEvent& operator=(const WaitEvent&) = delete;

    void Set();
    void Reset();
    void Wait();
    /// Waits for Set(), but at most for this time. Returns false if Set() wasn't called in time.
    bool Wait(int64_t milliseconds);

private:
    std::mutex _mutex;
    std::condition_variable _changed;
    bool _set;
};

}
