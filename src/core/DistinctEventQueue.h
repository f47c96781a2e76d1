#pragma once

#include "core/DistinctQueue.h"
#include "core/MainThread.h"
#include "core/PendingEvent.h"

namespace vantrel {

/// A queue of events that were raised, but whose subscribers must still be called. The queue passes the first argument
/// to them only then. For example, `UserEventQueue` passes access to the player's state. If an equal event is already
/// waiting, the new one replaces it at the end of the queue.
template <class TDispatchArg>
class DistinctEventQueue : public Implements<Object, IEvents> {
public:
    /// Adds an event with all arguments except the first one. If the same event with equal arguments is already
    /// waiting, it moves to the end of the queue instead.
    template <class... Args>
    void Enqueue(const EventNoExcept<TDispatchArg, Args...>& e, std::type_identity_t<Args>... args) {
        Items.Enqueue(New<PendingEventOf<TDispatchArg, Args...>>(e, std::move(args)...));
    }
    void Enqueue(const Ref<PendingEvent<TDispatchArg>>& event) { Items.Enqueue(event); }
    void Reset() { Items.Clear(); }

protected:
    DistinctQueue<Ref<PendingEvent<TDispatchArg>>> Items;
};

}
