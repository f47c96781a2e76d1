#pragma once

#include "base/Object.h"

namespace vantrel {

class ConstructionData : public Object {
    VANTREL_OBJECT(ConstructionData)
};

}
