#include "system/Threads.h"

#include <chrono>
#include <condition_variable>
#include <cstdio>
#include <deque>
#include <mutex>
#include <system_error>
#include <thread>

#include "base/Exception.h"
#include "system/Usual.h"

namespace vantrel {

namespace {

/// Waking a thread takes as long as a small request to a server. So a pool thread that adds work needn't wake another:
/// it takes that work itself when it is through with its own. In case it isn't for long, a thread that has just become
/// idle stays alert for a while and looks at the queue every millisecond.
class ThreadPool : public Implements<Object, IThreads> {
public:
    void Run(Action<> work) override {
        if (!work) ThrowNullReference();
        const std::lock_guard lock(_mutex);
        _work.push_back(std::move(work));
        if (_isAnyAlert && std::exchange(takesNext, false)) return;
        try {
            Wake();
        } catch (const std::system_error&) {
            // The machine gives no more threads: the work waits for the next one that gets free, if there is any.
            if (_threads == 0) {
                _work.pop_back();
                throw;
            }
        }
    }

private:
    static constexpr auto IdleTime = std::chrono::seconds(30);
    static constexpr auto AlertInterval = std::chrono::milliseconds(1);
    static constexpr int AlertIntervals = 20;

    void Wake() {
        if (_idle >= _work.size()) {
            _changed.notify_one();
            return;
        }
        std::thread(&ThreadPool::Serve, this).detach();
        ++_threads;
    }

    /// False when none came for long.
    bool AwaitWork(std::unique_lock<std::mutex>& lock) {
        while (_work.empty()) {
            if (!std::exchange(_isAnyAlert, true)) {
                for (int i = 0; i < AlertIntervals && _work.empty(); ++i) _changed.wait_for(lock, AlertInterval);
                _isAnyAlert = false;
                if (!_work.empty()) break;
            }
            // Woken in vain, since the thread that added work took it itself, it becomes alert again.
            if (_changed.wait_for(lock, IdleTime) == std::cv_status::timeout) break;
        }
        return !_work.empty();
    }

    void Serve() {
        std::unique_lock lock(_mutex);
        for (;;) {
            ++_idle;
            const bool found = AwaitWork(lock);
            --_idle;
            if (!found) break;
            auto work = std::move(_work.front());
            _work.pop_front();
            try {
                if (!_work.empty() && !_isAnyAlert) Wake();
            } catch (const std::system_error&) {
                // As in `Run`.
            }
            lock.unlock();
            takesNext = true;
            RunGuarded(work);
            work = nullptr;
            takesNext = false;
            lock.lock();
        }
        --_threads;
    }

    /// Whether the calling thread is one of the pool that will look for more work, and has added none yet.
    static thread_local bool takesNext;

    std::mutex _mutex;
    std::condition_variable _changed;
    std::deque<Action<>> _work;
    size_t _idle = 0;
    bool _isAnyAlert = false;  // of the idle ones
    size_t _threads = 0;
};

constinit thread_local bool ThreadPool::takesNext = false;

std::mutex failureMutex;
constinit Action<const ExceptionRef&> failureHandler;

}

Ref<IThreads> UsualThreads() { return New<ThreadPool>(); }

int32_t CurrentThreadNumber() {
    static constinit std::atomic<int32_t> count = 0;
    thread_local const int32_t number = ++count;
    return number;
}

void SetThreadFailureHandler(Action<const ExceptionRef&> handler) {
    const std::lock_guard lock(failureMutex);
    std::swap(failureHandler, handler);
}

void RunGuarded(const Action<>& work) noexcept {
    try {
        work();
    } catch (...) {
        const auto failure = ExceptionRef::Current();
        Action<const ExceptionRef&> handler;
        {
            const std::lock_guard lock(failureMutex);
            handler = failureHandler;
        }
        try {
            if (handler) return handler(failure);
        } catch (...) {
            // The failure itself is told below.
        }
        std::fprintf(stderr, "Failure on a thread: %s\n", failure->ToString().CStr());
    }
}

}
