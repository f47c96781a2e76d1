#pragma once

#include "base/Object.h"

namespace vantrel {

class UserTreasureData : public Object {
    VANTREL_OBJECT(UserTreasureData)
};

}
