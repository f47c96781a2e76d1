#pragma once

#include <optional>

#include "base/Ref.h"

namespace vantrel {

class Resources;
class UserPrize;
class UserReadGuard;

/// What the player's stores can still take of a reward.
class RewardRoom {
public:
    /// Enough for everything.
    RewardRoom() = default;
    explicit RewardRoom(const UserReadGuard& user);

    /// A copy without what is above it.
    Ref<UserPrize> Limit(const UserPrize& prize) const;

private:
    Ref<const Resources> _resources;
    std::optional<double> _screws;
};

}
