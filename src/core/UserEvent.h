#pragma once

#include "core/EventNoExcept.h"
#include "core/PendingEvent.h"

namespace vantrel {

class UserReadGuard;

/// Adds an event to the user event queue of the model. Does nothing if there is no queue.
void EnqueueUserEvent(const Ref<PendingEvent<const UserReadGuard&>>& event);

/// An event for a change of the player's state. The wrapper that makes the change declares it:
///
///     const UserEvent<int64_t> OnBuildingFinished{"Sector.OnBuildingFinished"};
///
/// It can be raised on any thread, also while the state is being changed. Subscribers run on the main thread in one of
/// the next frames, and receive a read guard. Equal events that are waiting at the same time are merged into one.
template <class... Args>
class UserEvent {
public:
    using Event = EventNoExcept<const UserReadGuard&, Args...>;

    explicit UserEvent(String tag) : _event(std::move(tag)) {}

    /// Adds a subscriber. To remove it, pass an equal handler to Unsubscribe(), either here or at the returned event.
    const Event& Subscribe(typename Event::Handler handler, String tag = nullptr) const {
        _event.Subscribe(std::move(handler), std::move(tag));
        return _event;
    }
    void Unsubscribe(const typename Event::Handler& handler) const { _event.Unsubscribe(handler); }

    void Enqueue(Args... args) const {
        EnqueueUserEvent(New<PendingEventOf<const UserReadGuard&, Args...>>(_event, std::move(args)...));
    }

    const Event& Inner() const noexcept { return _event; }

private:
    Event _event;
};

}
