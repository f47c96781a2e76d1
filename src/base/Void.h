#pragma once

#include "base/Object.h"

namespace vantrel {

/// A placeholder for a type that isn't needed: `GameCmd<Void, Output>` is a command without input.
class Void : public Object {
    VANTREL_OBJECT(Void)
};

}
