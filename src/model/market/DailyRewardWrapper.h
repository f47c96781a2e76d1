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

/// A prize for each day on which the player plays. The server gives it.
class DailyRewardWrapperReadonly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"DailyReward.OnChanged"};

    /// Null when there is none.
    const Ref<UserDailyRewardData>& DailyRewardData() const;
    bool HasData() const { return DailyRewardData() != nullptr; }
    bool Enabled() const;
    /// The oldest first; absent for none.
    List<DateTime> GetPrizeReceivedDates() const;
    /// How many prizes the player got.
    int32_t GetCurrentDay() const;
    std::optional<DateTime> GetCurrentProgramStartDate() const;
    std::optional<DailyRewardProgramType> GetDailyRewardProgramType() const;
    bool IsNoviceProgramActive() const;
    /// Whether the player is to be told of a prize that came with the sign-in.
    bool ShowNotificationForReceivedPrize() const;
};

class DailyRewardWrapper : public DailyRewardWrapperReadonly {
public:
    using DailyRewardWrapperReadonly::DailyRewardWrapperReadonly;
};

}
