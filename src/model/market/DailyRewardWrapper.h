#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/List.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class UserDailyRewardData;
enum class DailyRewardProgramType : int32_t;

/// The daily rewards. The server gives the player a prize for each day on which the player plays.
class DailyRewardWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"DailyReward.OnChanged"};

    /// Returns null if the player's state contains no data about daily rewards.
    const Ref<UserDailyRewardData>& DailyRewardData() const;
    bool HasData() const { return DailyRewardData() != nullptr; }
    bool Enabled() const;
    /// Returns the dates on which the player has received prizes, the oldest first. Returns null if there are none.
    List<DateTime> GetPrizeReceivedDates() const;
    /// Returns the number of prizes that the player has received. This is also the current day of the reward program,
    /// because days on which the player doesn't play aren't counted.
    int32_t GetCurrentDay() const;
    std::optional<DateTime> GetCurrentProgramStartDate() const;
    std::optional<DailyRewardProgramType> GetDailyRewardProgramType() const;
    bool IsNoviceProgramActive() const;
    /// The server gives the daily prize when the player signs in. Returns true if the player got a prize with the last
    /// sign-in and must be notified. New players have a reward program of their own. They need no notification, because
    /// the screen with their rewards opens by itself.
    bool ShowNotificationForReceivedPrize() const;
};

}
