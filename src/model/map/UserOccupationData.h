#pragma once

#include "base/Object.h"

namespace vantrel {

class UserOccupationData : public Object {
    VANTREL_OBJECT(UserOccupationData)
};

}
