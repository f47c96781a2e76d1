#pragma once

#include <mutex>
#include <vector>

#include "base/Action.h"
#include "base/AtomicRef.h"
#include "base/String.h"

namespace vantrel {

/// One subscription to an event.
struct EventHandler {
    Callback Action;
    String Tag;  // names the subscriber in the log if the action throws
};

/// The subscriptions of one event. Any number of threads can use it at the same time. Each change publishes a new
/// snapshot, so a thread that is raising the event keeps calling the handlers that it began with.
class EventHandlerCollection : public Object {
public:
    /// The subscriptions at one moment. A snapshot never changes and is never empty.
    struct Snapshot : Object {
        String EventTag;  // a copy, because a handler may destroy the event
        std::vector<EventHandler> Handlers;
    };

    explicit EventHandlerCollection(String eventTag) noexcept : _eventTag(std::move(eventTag)) {}

    /// Returns the current subscriptions, or null if there are none.
    Ref<const Snapshot> Get() const noexcept { return _snapshot.Load(); }
    bool IsEmpty() const noexcept { return !Get(); }

    /// Adds a handler. Throws if it has no action.
    void Add(EventHandler handler);
    /// Removes the first handler with an equal action, if there is one.
    void Remove(const Callback& action);

private:
    void Publish(std::vector<EventHandler> handlers);

    const String _eventTag;
    std::mutex _changing;  // held by a thread that replaces the snapshot
    AtomicRef<const Snapshot> _snapshot;
};

}
