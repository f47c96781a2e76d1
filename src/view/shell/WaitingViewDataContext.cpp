#include "view/shell/WaitingViewDataContext.h"

#include "base/Register.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/WaitingViewManager.h"

namespace vantrel {

VANTREL_TYPE(WaitingViewDataContext, BaseView, "Assets.Core.Views.WaitingViewDataContext")

void WaitingViewDataContext::WhenCreated() { StoreContext(AppViewModel::WaitingView()); }

}
