/*
 * Registers Vector3 as a struct with its three coordinates as fields.
 */
#include "core/Vector3.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_STRUCT(Vector3, FIELD(x), FIELD(y), FIELD(z))

}
