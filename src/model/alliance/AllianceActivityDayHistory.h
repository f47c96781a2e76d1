#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/Object.h"

namespace vantrel {

class AllianceActivityDayHistory : public Object {
    VANTREL_OBJECT(AllianceActivityDayHistory)
    DateTime Date;
    int32_t AllianceSize = 0;
    int32_t ActivityPercent = 0;
    bool Closed = false;

    /// Returns true if both objects have the same day, alliance size and activity. Doesn't compare `Closed`, which only
    /// says if the server has finished measuring the day.
    bool Equals(const Object& other) const override;
    int32_t GetHashCode() const override;
};

}
