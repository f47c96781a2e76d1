#pragma once

#include "base/Object.h"

namespace vantrel {

class UserSessionChestData : public Object {
    VANTREL_OBJECT(UserSessionChestData)
};

}
