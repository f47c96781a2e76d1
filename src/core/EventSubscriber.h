#pragma once

#include "base/List.h"
#include "core/StaticEvent.h"
#include "core/UserEvent.h"

namespace vantrel {

/// Subscriptions that end together: with `Unsubscribe`, or with the subscriber itself.
///
///     _subscriber.Subscribe(chat.Updated, {this, &ChatContext::OnUpdated});
///
/// For one thread at a time.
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
    /// To a global event, on the main thread.
    template <class TArg>
    void Subscribe(String tag, std::type_identity_t<Action<const TArg&>> action) {
        Add(StaticEvent::Events<TArg>().MainThreadEvent.Handlers(), std::move(action), std::move(tag));
    }
    /// To a global event, at once on the thread that raises it.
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
