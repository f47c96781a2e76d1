#pragma once

#include "base/Object.h"

namespace vantrel {

class UserCitySkinData : public Object {
    VANTREL_OBJECT(UserCitySkinData)
};

}
