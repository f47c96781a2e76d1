#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

/// The gift codes that the player entered.
class GiftUserData : public Object {
    VANTREL_OBJECT(GiftUserData)
    List<int32_t> AppliedGiftIds;
    Dictionary<int32_t, int32_t> ApplicedGiftIdsByCount;
    std::optional<DateTime> BlockedTo;  // no code can be entered until then
    int32_t WrongAttempts = 0;  // in a row
    int32_t TodayGiftsApplied = 0;
};

}
