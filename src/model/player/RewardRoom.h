#pragma once

#include <optional>

#include "base/Ref.h"

namespace vantrel {

class Resources;
class UserPrize;
class UserReadGuard;

/// The player's free storage space. It limits how much of a reward the player receives.
class RewardRoom {
public:
    /// Creates an object that doesn't limit any reward.
    RewardRoom() = default;
    explicit RewardRoom(const UserReadGuard& user);

    /// Returns a copy of the reward, reduced to what fits into the storage.
    Ref<UserPrize> Limit(const UserPrize& prize) const;

private:
    Ref<const Resources> _resources;
    std::optional<double> _screws;
};

}
