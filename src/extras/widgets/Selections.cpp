/*
 * Lets the base class take the new maximum first, then resets the selection.
 */
#include "extras/widgets/Selections.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(ResettableTroopsSliderContext, TroopsSliderContext)

void ResettableTroopsSliderContext::Set(int32_t maxQuantity) {
    TroopsSliderContext::Set(maxQuantity);
    Reset();
}

}
