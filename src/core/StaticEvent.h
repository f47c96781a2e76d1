#pragma once

#include "base/TypeName.h"
#include "core/EventNoExcept.h"

namespace vantrel {

/// Application-wide notices, known by the type of their record. Anybody raises them on any thread:
///
///     StaticEvent::DispatchEnqueue(GlobalEventRestartRequest{loginParams});
///
/// Each subscriber chooses to run at once on the raising thread, or later on the main thread. Subscriptions outlive the
/// player's session: use an `EventSubscriber`, or unsubscribe.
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
    /// On both channels.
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
