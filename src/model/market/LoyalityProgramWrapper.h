#pragma once

#include <cstdint>
#include <optional>

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class UserLoyalityProgramData;

/// Prizes for playing every day, which the player claims. Days count from 1.
class LoyalityProgramWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"LoyalityProgram.OnChanged"};

    /// Null when there is none.
    const Ref<UserLoyalityProgramData>& LoyalityProgramData() const;
    bool HasData() const { return LoyalityProgramData() != nullptr; }
    bool Enabled() const;
    // -1 without data.
    int32_t LoyalityDaysCount() const;
    int32_t CurrentDay() const;
    /// Whether it is to be claimed.
    bool DayWithPrize(int32_t day) const;
    std::optional<bool> IsLoyalityViewed() const;
    bool NewPrizeReceivedOnSignIn() const;
};

class LoyalityProgramWrapper : public LoyalityProgramWrapperReadOnly {
public:
    using LoyalityProgramWrapperReadOnly::LoyalityProgramWrapperReadOnly;

    void SetDayPrize(int32_t day, bool isThere);
    void SetLoyalityViewed(std::optional<bool> isViewed);
};

}
