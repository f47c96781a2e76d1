#pragma once

#include <atomic>
#include <condition_variable>
#include <cstdint>
#include <mutex>

namespace vantrel {

/// A lock that the thread holding it may enter again, and that others can wait for a limited time to enter.
class Monitor {
public:
    Monitor() = default;
    Monitor(const Monitor&) = delete;
    Monitor& operator=(const Monitor&) = delete;

    void Enter();
    /// Waits at most that long; 0 doesn't wait.
    bool TryEnter(int64_t milliseconds = 0);
    /// As often as entered. Throws on a thread that doesn't hold it.
    void Exit();
    /// Whether the calling thread holds it.
    bool IsEntered() const noexcept;

private:
    void Take(const void* thread) noexcept;

    std::mutex _mutex;  // of the members below
    std::condition_variable _free;
    std::atomic<const void*> _owner = nullptr;
    int32_t _depth = 0;
    int32_t _waiting = 0;
};

/// Holds a monitor for a block.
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
