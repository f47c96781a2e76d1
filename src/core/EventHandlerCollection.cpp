#include "core/EventHandlerCollection.h"

namespace vantrel {

List<EventHandler> EventHandlerCollection::Get() const {
    const std::lock_guard lock(_lock);
    return _handlers;
}

void EventHandlerCollection::Add(EventHandler handler) {
    if (!handler.Action) ThrowNullReference();
    const std::lock_guard lock(_lock);
    auto next = _handlers ? _handlers.Clone() : List<EventHandler>::New();
    next.Add(std::move(handler));
    _handlers = std::move(next);
}

void EventHandlerCollection::Remove(const Callback& action) {
    List<EventHandler> before;  // goes after the lock
    const std::lock_guard lock(_lock);
    if (!_handlers) return;
    const int32_t index = _handlers.FindIndex([&](const EventHandler& handler) { return handler.Action == action; });
    if (index < 0) return;
    before = _handlers;
    if (_handlers.Count() == 1) {
        _handlers = nullptr;
    } else {
        auto next = _handlers.Clone();
        next.RemoveAt(index);
        _handlers = std::move(next);
    }
}

}
