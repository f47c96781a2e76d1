#pragma once

#include "base/Object.h"

namespace vantrel {

class UserDailyRewardData : public Object {
    VANTREL_OBJECT(UserDailyRewardData)
};

}
