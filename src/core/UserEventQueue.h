#pragma once

#include "core/DistinctEventQueue.h"

namespace vantrel {

class UserReadGuard;

/// Calls the subscribers of user events on the main thread, when the player's state can be read.
class UserEventQueue : public DistinctEventQueue<const UserReadGuard&> {
public:
    using Reader = Action<const UserReadGuard&>;

    /// `isActive` must return true if a player's state is loaded. `tryReadUser` must call the function that it
    /// receives, pass a read guard for the state to it, and return true. If another thread is using the state,
    /// `tryReadUser` must return false without calling the function.
    UserEventQueue(Func<bool()> isActive, Func<bool(const Reader&)> tryReadUser)
        : _isActive(std::move(isActive)), _tryReadUser(std::move(tryReadUser)) {}

    /// Calls the subscribers of the waiting events, until `timeLimit` is over. Returns false if another thread is using
    /// the player's state. Then the events keep waiting. If no player's state is loaded, drops all events.
    bool Dispatch(TimeSpan timeLimit) override;

    /// The queue for all user events. It is null until the model has set it at its start.
    static Ref<UserEventQueue> Current() noexcept;
    static void SetCurrent(Ref<UserEventQueue> queue) noexcept;

private:
    void DispatchWith(const UserReadGuard& guard, TimeSpan timeLimit);

    Func<bool()> _isActive;
    Func<bool(const Reader&)> _tryReadUser;
};

}
