#pragma once

#include "base/Object.h"

namespace vantrel {

class UserAllianceData : public Object {
    VANTREL_OBJECT(UserAllianceData)
};

}
