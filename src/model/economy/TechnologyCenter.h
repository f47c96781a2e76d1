#pragma once

#include "base/Object.h"

namespace vantrel {

class TechnologyCenter : public Object {
    VANTREL_OBJECT(TechnologyCenter)
};

}
