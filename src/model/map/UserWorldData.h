#pragma once

#include "base/Object.h"

namespace vantrel {

class UserWorldData : public Object {
    VANTREL_OBJECT(UserWorldData)
};

}
