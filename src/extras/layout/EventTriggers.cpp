/*
 * Delivers events from copies of the stored callbacks and targets, so that a handler may change
 * the originals while an event is still being passed on.
 */
#include "extras/layout/EventTriggers.h"

#include "base/Register.h"
#include "engine/input/Pointers.h"

namespace vantrel {

VANTREL_TYPE(UUICustomEventTrigger, Component)
VANTREL_TYPE(UUIDragEventTrigger, Component)
VANTREL_TYPE(UUIEventTrigger, Component)
VANTREL_TYPE(EventsProvider, Component, FIELD(SendToBehaviour))

void UUICustomEventTrigger::RemoveEventCallback(PointerEventKind kind, const Action<>& callback) {
    auto& subscribers = _subscribers[kind];
    // `-=` removes only one registration of the callback, so repeat it until nothing changes.
    for (auto before = subscribers; !((subscribers -= callback) == before);) before = subscribers;
}

// Copies only what is registered at this moment. Later changes here don't reach `other`, and a
// second call registers the same callbacks there again.
void UUICustomEventTrigger::SubscribeOther(const Link<UUICustomEventTrigger>& other) const {
    if (!other) return;
    for (const auto& [kind, callbacks] : _subscribers) other->RegisterEventCallback(kind, callbacks);
}

void UUICustomEventTrigger::CallSubscribers(PointerEventKind kind) {
    const auto found = _subscribers.find(kind);
    // Use a copy, because a subscriber can change the list.
    if (found != _subscribers.end()) Action<>(found->second).SafeInvoke();
}

template <class Handler, class... Args>
void UUIEventTrigger::Pass(void (Handler::*method)(Args&...), Args&... args) const {
    // A target may disable this trigger, and `WhenDisabled` clears `_targets`. The loop runs over
    // a copy, so it stays valid.
    for (const auto& target : std::vector(_targets)) Pointers::Send(target, method, args...);
}

}
