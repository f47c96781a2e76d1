#pragma once

#include <mutex>
#include <vector>

#include "base/Action.h"
#include "base/String.h"

namespace vantrel {

/// A queue of actions that other threads hand over to the main thread.
class ActionQueue {
public:
    /// Adds an action. Can be called from any thread. The log uses the tag as the name of the action.
    void Enqueue(const String& tag, Action<> a);
    /// Runs the queued actions in their order. Actions that are added meanwhile run at the next call. If an action
    /// throws, logs the exception and runs the other actions.
    void Dispatch();
    void Clear();

private:
    struct Item {
        Action<> action;
        String tag;
    };

    std::mutex _lock;  // not locked while actions run
    std::vector<Item> _actions;
};

}
