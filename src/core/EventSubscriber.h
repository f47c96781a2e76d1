#pragma once

#include "base/List.h"
#include "core/StaticEvent.h"
#include "core/UserEvent.h"

namespace vantrel {

/// Subscribes to events and ends all these subscriptions together: in Unsubscribe(), or when the subscriber is
/// destroyed.
///
///     _subscriber.Subscribe(chat.Updated, {this, &ChatContext::OnUpdated});
///
/// Must not be used by several threads at the same time.
class EventSubscriber {
public:
    EventSubscriber() = default;
    EventSubscriber(const EventSubscriber&) = delete;
    EventSubscriber& operator=(const EventSubscriber&) = delete;
    ~EventSubscriber() { Unsubscribe(); }

    template <class... Args>
    void Subscribe(const EventNoExcept<Args...>& event, std::type_identity_t<Action<Args...>> action) {
        Add(event.Handlers(), std::move(action), nullptr);
    }
    template <class... Args>
    void Subscribe(const UserEvent<Args...>& event,
                   std::type_identity_t<Action<const UserReadGuard&, Args...>> action) {
        Add(event.Inner().Handlers(), std::move(action), nullptr);
    }
    /// Subscribes to the global event `TArg`. The action runs on the main thread. If it throws, the log names it by its
    /// tag.
    template <class TArg>
    void Subscribe(String tag, std::type_identity_t<Action<const TArg&>> action) {
        Add(StaticEvent::Events<TArg>().MainThreadEvent.Handlers(), std::move(action), std::move(tag));
    }
    /// Subscribes to the global event `TArg`. The action runs at once, on the thread that raises the event.
    template <class TArg>
    void SubscribeSync(String tag, std::type_identity_t<Action<const TArg&>> action) {
        Add(StaticEvent::Events<TArg>().SyncEvent.Handlers(), std::move(action), std::move(tag));
    }

    void Unsubscribe() noexcept;
    void Dispose() noexcept { Unsubscribe(); }

private:
    struct Subscription {
        static constexpr bool IsPlainMemory = true;

        Ref<EventHandlerCollection> Event;
        Callback Action;
    };

    void Add(const Ref<EventHandlerCollection>& event, Callback action, String tag);

    List<Subscription> _subscriptions;
};

}
