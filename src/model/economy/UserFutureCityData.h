#pragma once

#include "base/Object.h"

namespace vantrel {

class UserFutureCityData : public Object {
    VANTREL_OBJECT(UserFutureCityData)
    bool FutureCityAvailable = false;  // true if the player has opened the future city
};

}
