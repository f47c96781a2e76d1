#pragma once

#include "base/Object.h"

namespace vantrel {

class UserRaidData : public Object {
    VANTREL_OBJECT(UserRaidData)
};

}
