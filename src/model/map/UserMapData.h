#pragma once

#include "base/Object.h"

namespace vantrel {

class UserMapData : public Object {
    VANTREL_OBJECT(UserMapData)
};

}
