#pragma once

#include "base/Object.h"

namespace vantrel {

class UserBlackMarketData : public Object {
    VANTREL_OBJECT(UserBlackMarketData)
};

}
