#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"

namespace vantrel {

class UserPromotionOffer;

/// How offers are shown.
class UserPromotionOfferExtensions {
public:
    /// The bank's tab.
    static int32_t GetTabIndex(const UserPromotionOffer& offer);
    /// Absent when it has no special indicator; the latest of all times when that never ends.
    static std::optional<DateTime> GetSpecialIndicatorValidTillTime(const UserPromotionOffer& offer);
    static bool ShowSpecialIndicator(const UserPromotionOffer& offer);
    static bool ShowCounterIndicator(const UserPromotionOffer& offer);
};

}
