#pragma once

#include "base/Object.h"

namespace vantrel {

class UserCharacterData : public Object {
    VANTREL_OBJECT(UserCharacterData)
};

}
