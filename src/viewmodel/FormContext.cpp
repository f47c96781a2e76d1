#include "viewmodel/FormContext.h"

#include "base/Register.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/WaitingViewManager.h"

namespace vantrel {

VANTREL_TYPE(FormContextBase, RefreshableContext,
    FIELD(CanGoBack), FIELD(CanClose), FIELD(TitleText), FIELD(HelpText), FIELD(ExtraHelpText),
    METHOD(OnCloseClick), METHOD(OnBackClick))

void FormContextBase::Close() { AppViewModel::Forms()->Close(); }

void FormContextBase::OnBackClick() {
    // If a popup is open, only close the popup. While the player must wait, do nothing.
    if (AppViewModel::CloseOpenedPopupOnBackClick(nullptr) || AppViewModel::WaitingView()->Active) return;
    AppViewModel::Forms()->OpenPrevious();
}

}
