#include "core/EventHandlerCollection.h"

#include <algorithm>

namespace vantrel {

/// Publishes a new list instead of changing the old one, because another thread may be using the old list to raise the
/// event.
void EventHandlerCollection::Add(EventHandler handler) {
    if (!handler.Action) ThrowNullReference();
    // `before` keeps the old list alive until the lock is released, so it must be declared before the lock. Destroying
    // the list can destroy a subscriber. If its destructor unsubscribes from this event, it needs the lock.
    Ref<const Snapshot> before;
    const std::lock_guard lock(_changing);
    before = Get();
    auto handlers = before ? before->Handlers : std::vector<EventHandler>();
    handlers.push_back(std::move(handler));
    Publish(std::move(handlers));
}

/// Like Add(), publishes a new list.
void EventHandlerCollection::Remove(const Callback& action) {
    Ref<const Snapshot> before;  // released after the lock, as in Add()
    const std::lock_guard lock(_changing);
    before = Get();
    if (!before) return;
    auto handlers = before->Handlers;
    const auto removed = std::ranges::find(handlers, action, &EventHandler::Action);
    if (removed == handlers.end()) return;
    handlers.erase(removed);
    Publish(std::move(handlers));
}

/// Replaces the list of subscribers. Threads that are just raising the event continue with the old list. Leaves out
/// handlers whose receiver is destroyed, because many receivers never unsubscribe.
void EventHandlerCollection::Publish(std::vector<EventHandler> handlers) {
    std::erase_if(handlers, [](const EventHandler& handler) { return !handler.Action.Target()->IsReceiverAlive(); });
    if (handlers.empty()) return _snapshot.Store(nullptr);
    const auto snapshot = New<Snapshot>();
    snapshot->EventTag = _eventTag;
    snapshot->Handlers = std::move(handlers);
    _snapshot.Store(snapshot);
}

}
