#pragma once

#include "base/Object.h"

namespace vantrel {

/// Stands for a missing type argument: `GameCmd<Void, Output>` sends nothing but its name.
class Void : public Object {
    VANTREL_OBJECT(Void)
};

}
