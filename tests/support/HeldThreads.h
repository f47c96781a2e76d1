#pragma once

#include <deque>
#include <mutex>

#include "system/Threads.h"

namespace vantrel {

/// Keeps the work for the pool until a test runs it, on the test's own thread.
class HeldThreads : public Implements<Object, IThreads> {
public:
    void Run(Action<> work) override {
        const std::lock_guard lock(_mutex);
        _work.push_back(std::move(work));
    }

    /// The first in line; false when there was none.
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
    /// Also what this adds.
    void RunAll() {
        while (RunNext()) {
        }
    }

private:
    std::mutex _mutex;
    std::deque<Action<>> _work;
};

}
