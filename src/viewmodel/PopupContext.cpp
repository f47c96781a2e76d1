#include "viewmodel/PopupContext.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(PopupContextBase, Context, "Assets.Core.ViewModel.PopupContext", METHOD(ClosePopup))
VANTREL_TYPE(PopupContextRefreshableBase, RefreshableContext, "Assets.Core.ViewModel.PopupContextRefreshable",
    METHOD(ClosePopup))

void ThrowNoState(const Object& context) {
    throw InvalidOperationException(context.GetType().FullName() + ": State is null");
}

}
