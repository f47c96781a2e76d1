#pragma once

#include <cstdint>

#include "base/Object.h"

namespace vantrel {

/// The character that the player has chosen. It determines race and gender.
class UserCharacterData : public Object {
    VANTREL_OBJECT(UserCharacterData)
    int32_t TypeId = 0;
};

}
