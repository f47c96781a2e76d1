#pragma once

#include <cstdint>

#include "base/Object.h"

namespace vantrel {

/// The race and gender that the player chose.
class UserCharacterData : public Object {
    VANTREL_OBJECT(UserCharacterData)
    int32_t TypeId = 0;
};

}
