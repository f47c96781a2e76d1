/*
 * Holds one building's type, position and mirroring, plus a slot that may be empty.
 */
#pragma once

#include <cstdint>
#include <optional>

#include "base/Object.h"

namespace vantrel {

class FortificationBuilding : public Object {
    VANTREL_OBJECT(FortificationBuilding)
    int32_t TypeId = 0;
    int32_t X = 0;
    int32_t Y = 0;
    bool IsMirrored = false;
    std::optional<int32_t> SlotId;
};

}
