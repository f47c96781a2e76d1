/*
 * Registers the empty class `Void` with `Object` as its base.
 */
#include "base/Void.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(Void, Object)

}
