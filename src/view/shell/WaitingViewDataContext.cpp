/*
 * Fetches the waiting view model from `AppViewModel` on creation and stores it as the view's
 * context.
 */
#include "view/shell/WaitingViewDataContext.h"

#include "base/Register.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/WaitingViewManager.h"

namespace vantrel {

VANTREL_TYPE(WaitingViewDataContext, BaseView)

void WaitingViewDataContext::WhenCreated() { StoreContext(AppViewModel::WaitingView()); }

}
