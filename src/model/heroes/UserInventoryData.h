#pragma once

#include "base/Object.h"

namespace vantrel {

class UserInventoryData : public Object {
    VANTREL_OBJECT(UserInventoryData)
};

}
