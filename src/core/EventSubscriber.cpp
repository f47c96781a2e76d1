/*
 * Records each subscription, so that all of them can be removed together later.
 */
#include "core/EventSubscriber.h"

namespace vantrel {

void EventSubscriber::Add(const Ref<EventHandlerCollection>& event, Callback action, String tag) {
    // Copies the action, because Unsubscribe() needs an equal one to find this handler.
    event->Add({action, std::move(tag)});
    if (!_subscriptions) _subscriptions = List<Subscription>::New();
    _subscriptions.Add({event, std::move(action)});
}

void EventSubscriber::Unsubscribe() noexcept {
    // Empties the field first, so a repeated call finds nothing to remove.
    const auto subscriptions = std::exchange(_subscriptions, nullptr);
    if (!subscriptions) return;
    for (const auto& subscription : subscriptions.Span()) subscription.Event->Remove(subscription.Action);
}

}
