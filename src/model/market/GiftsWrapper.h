#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class GiftUserData;

/// The gift codes that the player entered.
class GiftsWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    /// Null when there were none.
    const Ref<GiftUserData>& GiftData() const;
    /// No code can be entered until then.
    std::optional<DateTime> BlockedTo() const;
    /// In a row.
    int32_t WrongAttempts() const;
    int32_t TodayGiftsApplied() const;
};

class GiftsWrapper : public GiftsWrapperReadOnly {
public:
    using GiftsWrapperReadOnly::GiftsWrapperReadOnly;

    /// Made when there is none.
    GiftUserData& Edit();
};

}
