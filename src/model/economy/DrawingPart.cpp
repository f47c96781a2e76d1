/*
 * Registers the fields of DrawingPart under short keys.
 */
#include "model/economy/DrawingPart.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(DrawingPart, Object,
    FIELD(TypeId, "t"),
    FIELD(Part, "p"))

}
