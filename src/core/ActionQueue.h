#pragma once

#include <mutex>
#include <vector>

#include "base/Action.h"
#include "base/String.h"

namespace vantrel {

/// The inbox of the main thread.
class ActionQueue {
public:
    /// From any thread. The tag names the action in error records.
    void Enqueue(const String& tag, Action<> a);
    /// Runs what is queued now, in order; what these actions queue waits for the next time.
    void Dispatch();
    void Clear();

private:
    struct Item {
        Action<> action;
        String tag;
    };

    std::mutex _lock;  // never held while actions run
    std::vector<Item> _actions;
};

}
