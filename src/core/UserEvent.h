#pragma once

#include "core/EventNoExcept.h"
#include "core/PendingEvent.h"

namespace vantrel {

class UserReadGuard;

/// Into the model's user event queue; does nothing as long as there is none.
void EnqueueUserEvent(const Ref<PendingEvent<const UserReadGuard&>>& event);

/// A change of the player's state, declared by the wrapper that makes it:
///
///     const UserEvent<int64_t> OnBuildingFinished{"Sector.OnBuildingFinished"};
///
/// Raised on any thread, mostly while the state is being edited; its subscribers run on the main thread in one of the
/// next frames, with the read guard. Equal raises that wait at the same time become one.
template <class... Args>
class UserEvent {
public:
    using Event = EventNoExcept<const UserReadGuard&, Args...>;

    explicit UserEvent(String tag) : _event(std::move(tag)) {}

    /// Gives the event to unsubscribe from later.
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
