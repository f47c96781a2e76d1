#pragma once

#include "base/Object.h"

namespace vantrel {

class UserStatsData : public Object {
    VANTREL_OBJECT(UserStatsData)
};

}
