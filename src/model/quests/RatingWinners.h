#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/Object.h"

namespace vantrel {

/// A row of a rating: a player or an alliance with its points.
class RatingItem : public Object {
    VANTREL_OBJECT(RatingItem)
    int64_t EntityId = 0;  // id of the player or alliance
    std::optional<int64_t> ObjId;
    int64_t Points = 0;
    std::optional<DateTime> Time;
    std::optional<int32_t> Position;  // 0 for the first place; the client fills it in
};

/// The winners of the ratings of one week.
class RatingWinners : public Object {
    VANTREL_OBJECT(RatingWinners)
    std::optional<DateTime> RatingDate;
    Dictionary<int32_t, List<Ref<RatingItem>>> Tops;  // by rating type
};

}
