#pragma once

#include "base/Object.h"

namespace vantrel {

class UserCyborgData : public Object {
    VANTREL_OBJECT(UserCyborgData)
};

}
