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

class ThreadPool : public Implements<Object, IThreads> {
public:
    void Run(Action<> work) override {
        if (!work) ThrowNullReference();
        const std::lock_guard lock(_mutex);
        _work.push_back(std::move(work));
        if (_idle >= _work.size()) {
            _changed.notify_one();
            return;
        }
        try {
            std::thread(&ThreadPool::Serve, this).detach();
            ++_threads;
        } catch (const std::system_error&) {
            // The system can't start more threads. The next pool thread that becomes free runs the work. If the pool
            // has no threads, the work would never run, so report the error to the caller.
            if (_threads == 0) {
                _work.pop_back();
                throw;
            }
        }
    }

private:
    static constexpr auto IdleTime = std::chrono::seconds(30);  // an idle thread ends after this time

    void Serve() {
        std::unique_lock lock(_mutex);
        for (;;) {
            ++_idle;
            const bool hasWork = _changed.wait_for(lock, IdleTime, [this] { return !_work.empty(); });
            --_idle;
            if (!hasWork) break;
            auto work = std::move(_work.front());
            _work.pop_front();
            lock.unlock();
            RunGuarded(work);
            work = nullptr;
            lock.lock();
        }
        --_threads;
    }

    std::mutex _mutex;
    std::condition_variable _changed;
    std::deque<Action<>> _work;
    size_t _idle = 0;
    size_t _threads = 0;
};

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

/// If there is no callback, or the callback throws too, prints the exception of the work.
void RunGuarded(const Action<>& work) noexcept {
    try {
        work();
    } catch (...) {
        const auto failure = ExceptionRef::Current();
        Action<const ExceptionRef&> handler;
        {  // Release the lock before the handler runs.
            const std::lock_guard lock(failureMutex);
            handler = failureHandler;
        }
        try {
            if (handler) return handler(failure);
        } catch (...) {
            // The handler has thrown another exception. Ignore it, and print the exception of the work below.
        }
        std::fprintf(stderr, "Failure on a thread: %s\n", failure->ToString().CStr());
    }
}

}
