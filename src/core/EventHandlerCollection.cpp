#include "core/EventHandlerCollection.h"

#include <algorithm>
#include <memory>

namespace vantrel {

EventHandlerCollection::Snapshot::~Snapshot() {
    auto* first = reinterpret_cast<EventHandler*>(this + 1);
    std::destroy_n(first, _count);
}

bool EventHandlerCollection::Snapshot::Lends(const Object& object) const noexcept {
    return std::ranges::any_of(Handlers(), [&](const EventHandler& handler) {
        return handler.Action.Target()->receiver == &object;
    });
}

void* EventHandlerCollection::Snapshot::operator new(size_t size, Room room) {
    return Object::operator new(size + room.count * sizeof(EventHandler));
}

EventHandlerCollection::~EventHandlerCollection() {
    if (const auto* handlers = _handlers.load()) handlers->Release();
}

void EventHandlerCollection::Add(const EventHandler& handler) {
    if (!handler.Action) ThrowNullReference();
    Change(&handler, nullptr);
}

void EventHandlerCollection::Change(const EventHandler* add, const Callback* remove) {
    const Snapshot* before;
    for (Loan loan;;) {
        before = loan.Borrow(_handlers);
        const auto handlers = before ? before->Handlers() : std::span<const EventHandler>();
        const EventHandler* removed = nullptr;
        if (remove) {
            const auto at = std::ranges::find(handlers, *remove, &EventHandler::Action);
            if (at == handlers.end()) return;
            removed = &*at;
        }
        const auto* after = Copy(handlers, removed, add);
        if (auto* expected = before; _handlers.compare_exchange_strong(expected, after)) break;
        if (after) after->Release();  // somebody else was faster: once more
    }
    if (before) before->Release();
}

/// Leaves out those whose receiver is gone, too: many never unsubscribe.
const EventHandlerCollection::Snapshot* EventHandlerCollection::Copy(std::span<const EventHandler> handlers,
                                                                    const EventHandler* without,
                                                                    const EventHandler* with) const {
    auto* copy = new (Snapshot::Room{handlers.size() + 1}) Snapshot(_eventTag);
    auto* place = reinterpret_cast<EventHandler*>(copy + 1);
    for (const auto& handler : handlers) {
        const auto* receiver = handler.Action.Target()->receiver;
        if (&handler != without && !(receiver && Object::CountsOf(receiver).IsDestroyed()))
            new (place + copy->_count++) EventHandler(handler);
    }
    if (with) new (place + copy->_count++) EventHandler(*with);
    if (copy->_count) return copy;
    copy->Release();
    return nullptr;
}

}
