#pragma once

#include <cstdint>
#include <optional>

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class UserLoyaltyProgramData;

/// The loyalty program. The player can claim prizes for playing every day. The first day has the number 1.
class LoyaltyProgramWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"LoyaltyProgram.OnChanged"};

    /// Returns null if the player's state contains no data about the loyalty program.
    const Ref<UserLoyaltyProgramData>& LoyaltyProgramData() const;
    bool HasData() const { return LoyaltyProgramData() != nullptr; }
    bool Enabled() const;
    // Return the number of days in the program, and the current day. Return -1 if the player's state contains no data
    // about the loyalty program.
    int32_t LoyaltyDaysCount() const;
    int32_t CurrentDay() const;
    /// Returns true if the player can claim the prize of this day.
    bool DayWithPrize(int32_t day) const;
    /// Returns the number of prizes that the player can claim now, or 0 if the program is disabled.
    int32_t GetUnclaimedPrizesCount() const;
    std::optional<bool> IsLoyaltyViewed() const;
    bool NewPrizeReceivedOnSignIn() const;

    void SetDayPrize(int32_t day, bool isThere);
    void SetLoyaltyViewed(std::optional<bool> isViewed);
};

}
