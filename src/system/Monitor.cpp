#include "system/Monitor.h"

#include <chrono>

#include "base/Exception.h"

namespace vantrel {

namespace {

const void* ThisThread() noexcept {
    thread_local char place;
    return &place;
}

/// Exit() lets `_owner` point to this marker if other threads are waiting. Then no thread holds the monitor, but only a
/// waiting thread may enter it. Without the marker, the thread that has just called Exit() could enter again and again,
/// and the waiting threads would never get their turn.
constexpr char Next = 0;

/// Returns true if a thread holds the monitor.
bool IsHeld(const void* owner) noexcept { return owner && owner != &Next; }

}

/// Waits until no other thread holds the monitor, and takes it. A thread that already holds it continues at once.
void Monitor::Enter() {
    const void* thread = ThisThread();
    // Only this thread can store its own address in `_owner`, so this check needs no lock.
    if (_owner.load(std::memory_order_relaxed) == thread) {
        ++_depth;
        return;
    }
    std::unique_lock lock(_mutex);
    // If `_owner` is `Next`, it is the turn of a thread that is already waiting. So a new thread must wait too.
    if (_owner.load(std::memory_order_relaxed)) {
        ++_waiting;
        do _free.wait(lock);
        while (IsHeld(_owner.load(std::memory_order_relaxed)));
        --_waiting;
    }
    Take(thread);
}

/// If the time is 0, also returns false if the monitor is free, but it is the turn of a waiting thread.
bool Monitor::TryEnter(int64_t milliseconds) {
    const void* thread = ThisThread();
    if (_owner.load(std::memory_order_relaxed) == thread) {
        ++_depth;
        return true;
    }
    std::unique_lock lock(_mutex);
    // Another thread holds the monitor, or it is the turn of a waiting thread.
    if (_owner.load(std::memory_order_relaxed)) {
        if (milliseconds <= 0) return false;
        // Measure real time, because the thread that holds the monitor needs it to leave the monitor.
        // `System::Clock()` jumps ahead after the machine was suspended, and when a test advances it.
        using Clock = std::chrono::steady_clock;
        const auto until = Clock::now() + std::chrono::milliseconds(milliseconds);
        ++_waiting;
        do _free.wait_until(lock, until);
        while (IsHeld(_owner.load(std::memory_order_relaxed)) && Clock::now() < until);
        --_waiting;
        if (IsHeld(_owner.load(std::memory_order_relaxed))) return false;
    }
    Take(thread);
    return true;
}

void Monitor::Take(const void* thread) noexcept {
    _owner.store(thread, std::memory_order_relaxed);
    _depth = 1;
}

/// Leaves the monitor, and wakes up the next waiting thread if there is one.
void Monitor::Exit() {
    if (!IsEntered()) throw InvalidOperationException("The thread doesn't hold the monitor");
    if (--_depth) return;
    // Keep `_mutex` locked until notify_one() has returned. Otherwise the next thread could enter and leave the monitor
    // before that, and destroy it while this thread still uses `_free`.
    const std::lock_guard lock(_mutex);
    _owner.store(_waiting ? &Next : nullptr, std::memory_order_relaxed);
    if (_waiting) _free.notify_one();
}

bool Monitor::IsEntered() const noexcept { return _owner.load(std::memory_order_relaxed) == ThisThread(); }

}
