#pragma once

#include "base/Object.h"

namespace vantrel {

class UserLoyalityProgramData : public Object {
    VANTREL_OBJECT(UserLoyalityProgramData)
};

}
