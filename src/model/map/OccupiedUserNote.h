#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Object.h"

namespace vantrel {

/// The data that determines how much the player can collect from the occupied base of another player.
class OccupiedUserNote : public Object {
    VANTREL_OBJECT(OccupiedUserNote)
    int64_t Id = 0;
    int32_t Level = 0;
    std::optional<DateTime> LastVisitDate;

    int64_t Key() const noexcept { return Id; }
};

}
