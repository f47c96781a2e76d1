#pragma once

#include "base/Object.h"

namespace vantrel {

class MapPos : public Object {
    VANTREL_OBJECT(MapPos)
};

}
