/*
 * Holds the limits for cyborgs as plain numbers, which are 0 until filled in.
 */
#pragma once

#include <cstdint>

#include "base/Object.h"

namespace vantrel {

class StaticCyborgData : public Object {
    VANTREL_OBJECT(StaticCyborgData)
    int32_t CyborgsCreatedDailyLimit = 0;
    int32_t CyborgsCreatedForOtherUsersDailyLimit = 0;
    int32_t CyborgsLimit = 0;
};

}
