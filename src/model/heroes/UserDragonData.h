#pragma once

#include "base/Object.h"

namespace vantrel {

class UserDragonData : public Object {
    VANTREL_OBJECT(UserDragonData)
};

}
