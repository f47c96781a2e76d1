/*
 * Registers the popup bases and throws the error for a null state that `NullableState` doesn't
 * permit.
 */
#include "viewmodel/PopupContext.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(PopupContextBase, Context, METHOD(ClosePopup))
VANTREL_TYPE(PopupContextRefreshableBase, RefreshableContext, METHOD(ClosePopup))

void ThrowNoState(const Object& context) {
    throw InvalidOperationException(context.GetType().Name() + ": State is null");
}

}
