#include "screens/rewards/CapacityAlertPopupContext.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(CapacityAlertPopupContext, PopupContextBase,
    "Assets.Mobile.ViewModel.Base.Popups.CapacityAlertPopupContext",
    FIELD(RequiredResources), METHOD(OnOkClick), METHOD(OnCancelClick))

void CapacityAlertPopupContext::Choose(bool takesAll) {
    CloseImmediately();
    CurrentState()->SetChoice(takesAll);
}

}
