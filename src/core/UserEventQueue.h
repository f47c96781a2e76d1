#pragma once

#include "core/DistinctEventQueue.h"

namespace vantrel {

class UserReadGuard;

/// Brings the user events to their subscribers on the main thread, while the player's state can be read.
class UserEventQueue : public DistinctEventQueue<const UserReadGuard&> {
public:
    using Reader = Action<const UserReadGuard&>;

    /// `isActive`: whether a player is loaded. `tryReadUser`: calls back with the read guard and gives true, unless
    /// another thread holds the player's state.
    UserEventQueue(Func<bool()> isActive, Func<bool(const Reader&)> tryReadUser)
        : _isActive(std::move(isActive)), _tryReadUser(std::move(tryReadUser)) {}

    /// False when the player's state is in use elsewhere; everything waits then. Without a player it drops all.
    bool Dispatch(TimeSpan timeLimit) override;

    /// The queue that user events go to; absent before the model's start. The model sets it once.
    static Ref<UserEventQueue> Current() noexcept;
    static void SetCurrent(Ref<UserEventQueue> queue) noexcept;

private:
    void DispatchWith(const UserReadGuard& guard, TimeSpan timeLimit);

    Func<bool()> _isActive;
    Func<bool(const Reader&)> _tryReadUser;
};

}
