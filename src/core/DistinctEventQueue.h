#pragma once

#include "core/DistinctQueue.h"
#include "core/MainThread.h"
#include "core/PendingEvent.h"

namespace vantrel {

/// Stores raised events until their subscribers can be called. For example, subscribers of user events need access to
/// the player's state, so `UserEventQueue` calls them when the state can be read. It passes this access as the first
/// argument. The other arguments are stored with the event. An event that is raised twice with equal arguments is
/// stored only once.
template <class TDispatchArg>
class DistinctEventQueue : public Implements<Object, IEvents> {
public:
    /// Adds an event. Pass all its arguments except the first one, because the queue adds the first one when it calls
    /// the subscribers. If the same event with equal arguments is already waiting, it moves to the end of the queue
    /// instead.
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
