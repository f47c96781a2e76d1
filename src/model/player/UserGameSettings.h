#pragma once

#include "base/Object.h"

namespace vantrel {

class UserGameSettings : public Object {
    VANTREL_OBJECT(UserGameSettings)
};

}
