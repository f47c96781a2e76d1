/*
 * Identifies one part by its drawing type and index.
 */
#pragma once

#include <cstdint>

#include "base/Object.h"

namespace vantrel {

class DrawingPart : public Object {
    VANTREL_OBJECT(DrawingPart)
    int32_t TypeId = 0;
    int32_t Part = 0;  // starts at 0
};

}
