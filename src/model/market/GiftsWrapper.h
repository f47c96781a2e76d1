#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class GiftUserData;

/// How many gift codes the player has redeemed, and whether the player can enter codes now.
class GiftsWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    /// Returns null if the player's state contains no data about gift codes.
    const Ref<GiftUserData>& GiftData() const;
    /// After too many wrong codes, the player can't enter codes for some time. Returns when this time ends.
    std::optional<DateTime> BlockedTo() const;
    /// Returns the number of wrong codes in a row.
    int32_t WrongAttempts() const;
    int32_t TodayGiftsApplied() const;

    /// Returns the player's gift code data, so that the caller can change it. Creates the data if it is missing.
    GiftUserData& Edit();
};

}
