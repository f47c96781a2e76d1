#pragma once

#include <deque>
#include <mutex>

#include "system/Threads.h"

namespace vantrel {

/// Replaces the thread pool. Keeps the work in a queue until the test runs it on its own thread.
class HeldThreads : public Implements<Object, IThreads> {
public:
    void Run(Action<> work) override {
        const std::lock_guard lock(_mutex);
        _work.push_back(std::move(work));
    }

    /// Runs the oldest work in the queue. Returns false if the queue is empty.
    bool RunNext() {
        Action<> work;
        {
            const std::lock_guard lock(_mutex);
            if (_work.empty()) return false;
            work = std::move(_work.front());
            _work.pop_front();
        }
        RunGuarded(work);
        return true;
    }
    /// Runs all work in the queue, and the work that is added meanwhile.
    void RunAll() {
        while (RunNext()) {
        }
    }

private:
    std::mutex _mutex;
    std::deque<Action<>> _work;
};

}
