#pragma once

#include "base/Object.h"

namespace vantrel {

class Sector : public Object {
    VANTREL_OBJECT(Sector)
};

}
