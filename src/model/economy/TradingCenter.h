#pragma once

#include "base/Object.h"

namespace vantrel {

class TradingCenter : public Object {
    VANTREL_OBJECT(TradingCenter)
};

}
