#pragma once

#include "base/TypeName.h"
#include "core/EventNoExcept.h"

namespace vantrel {

/// Events that the whole application can raise and subscribe to. Each event is identified by the type of its argument.
/// It can be raised on any thread:
///
///     StaticEvent::DispatchEnqueue(GlobalEventRestartRequest{loginParams});
///
/// Subscribers can run at once on that thread, or later on the main thread. A subscription doesn't end with the
/// player's session. To end it, call Unsubscribe(), or use an `EventSubscriber`, which does this when it is destroyed.
class StaticEvent {
public:
    template <class TArg>
    using Handler = Action<const TArg&>;

    template <class TArg>
    static void SubscribeAsyncOnMainThread(String tag, std::type_identity_t<Handler<TArg>> action) {
        Events<TArg>().MainThreadEvent.Subscribe(std::move(action), std::move(tag));
    }
    template <class TArg>
    static void SubscribeSync(String tag, std::type_identity_t<Handler<TArg>> action) {
        Events<TArg>().SyncEvent.Subscribe(std::move(action), std::move(tag));
    }
    /// Removes a handler that SubscribeSync() or SubscribeAsyncOnMainThread() has added.
    template <class TArg>
    static void Unsubscribe(const std::type_identity_t<Handler<TArg>>& action) {
        Events<TArg>().MainThreadEvent.Unsubscribe(action);
        Events<TArg>().SyncEvent.Unsubscribe(action);
    }
    template <class TArg>
    static void DispatchEnqueue(const TArg& record) {
        const auto& events = Events<TArg>();
        events.MainThreadEvent.Enqueue(record);
        events.SyncEvent.Dispatch(record);
    }

private:
    friend class EventSubscriber;

    template <class TArg>
    struct Channels {
        EventNoExcept<const TArg&> MainThreadEvent{ShortNameOf(typeid(TArg)) + " (main)"};
        EventNoExcept<const TArg&> SyncEvent{ShortNameOf(typeid(TArg)) + " (sync)"};
    };
    template <class TArg>
    static const Channels<TArg>& Events() {
        static const auto& channels = *new Channels<TArg>();
        return channels;
    }
};

}
