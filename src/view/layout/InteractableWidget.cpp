/*
 * Registers a graphic that adds no mesh and lists no fields.
 */
#include "view/layout/InteractableWidget.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(InteractableWidget, Graphic)

}
