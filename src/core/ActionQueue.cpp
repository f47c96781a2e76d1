#include "core/ActionQueue.h"

#include "base/Exception.h"
#include "core/LogManager.h"

namespace vantrel {

static constinit Logger Log("ActionQueue");

void ActionQueue::Enqueue(const String& tag, Action<> a) {
    if (!a) throw ArgumentNullException("a");
    const std::lock_guard lock(_lock);
    _actions.push_back({std::move(a), tag});
}

void ActionQueue::Dispatch() {
    std::vector<Item> batch;
    {  // Release the lock before the actions run, because they may add others.
        const std::lock_guard lock(_lock);
        batch.swap(_actions);
    }
    for (auto& item : batch) {
        try {
            // The action is destroyed inside the try block, because the destructors of its captures may throw.
            const auto action = std::move(item.action);
            action();
        } catch (...) {
            const auto e = ExceptionRef::Current();
            Log.ErrorFormat(e, "{0}: action thrown exception - {1}", item.tag, e->Message());
        }
    }
}

void ActionQueue::Clear() {
    std::vector<Item> dropped;
    const std::lock_guard lock(_lock);
    dropped.swap(_actions);
}

}
