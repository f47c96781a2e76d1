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

    /// Compares all members except `Closed`.
    bool Equals(const Object& other) const override;
    int32_t GetHashCode() const override;
};

}
