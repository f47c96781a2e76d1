#pragma once

#include <mutex>

#include "base/Action.h"
#include "base/List.h"
#include "base/String.h"

namespace vantrel {

/// One subscription: what to call, and a text that names it in error records.
struct EventHandler {
    static constexpr bool IsPlainMemory = true;

    Callback Action;
    String Tag;
};

/// The subscriptions of one event, for use by any number of threads at once. Whoever raises the event walks the list
/// as it was then; each change makes a new one.
class EventHandlerCollection : public Object {
public:
    /// Absent when there are none; never changes.
    List<EventHandler> Get() const;
    bool IsEmpty() const { return !Get(); }

    void Add(EventHandler handler);
    /// The first one with an equal action.
    void Remove(const Callback& action);

private:
    mutable std::mutex _lock;
    List<EventHandler> _handlers;
};

}
