#pragma once

#include <atomic>
#include <condition_variable>
#include <cstdint>
#include <mutex>

namespace vantrel {

/// A recursive lock. Threads can limit how long they wait for it.
class Monitor {
public:
    Monitor() = default;
    Monitor(const Monitor&) = delete;
    Monitor& operator=(const Monitor&) = delete;

    void Enter();
    /// Like Enter(), but waits at most for this time. Returns false if the thread couldn't enter the monitor. If the
    /// time is 0, doesn't wait.
    bool TryEnter(int64_t milliseconds = 0);
    /// Must be called once for each Enter(). Throws if the calling thread doesn't hold the monitor.
    void Exit();
    /// Returns true if the calling thread holds the monitor.
    bool IsEntered() const noexcept;

private:
    void Take(const void* thread) noexcept;

    std::mutex _mutex;  // protects the members below
    std::condition_variable _free;
    std::atomic<const void*> _owner = nullptr;
    int32_t _depth = 0;
    int32_t _waiting = 0;
};

/// Holds a monitor until the end of the block.
class MonitorLock {
public:
    explicit MonitorLock(Monitor& monitor) : _monitor(monitor) { _monitor.Enter(); }
    ~MonitorLock() { _monitor.Exit(); }
    MonitorLock(const MonitorLock&) = delete;
    MonitorLock& operator=(const MonitorLock&) = delete;

private:
    Monitor& _monitor;
};

}
