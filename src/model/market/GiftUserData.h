#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

/// The gifts that the player has received for gift codes, and the number of wrong codes.
class GiftUserData : public Object {
    VANTREL_OBJECT(GiftUserData)
    List<int32_t> AppliedGiftIds;
    Dictionary<int32_t, int32_t> AppliedGiftIdsByCount;
    std::optional<DateTime> BlockedTo;  // the player can't enter codes until then
    int32_t WrongAttempts = 0;  // number of wrong codes in a row
    int32_t TodayGiftsApplied = 0;
};

}
