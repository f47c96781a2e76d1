/*
 * Copies the lost resources and the remaining time from the state into the popup, and reports the
 * player's answer through that same state: true for OK, false for Cancel.
 */
#include "screens/rewards/CapacityAlertPopupContext.h"

#include "base/Register.h"
#include "services/text/FormatHelper.h"

namespace vantrel {

VANTREL_TYPE(CapacityAlertPopupContext, PopupContextBase,
    FIELD(RequiredResources), FIELD(RemainingTime), METHOD(OnOkClick), METHOD(OnCancelClick))

void CapacityAlertPopupContext::Set() {
    RequiredResources->Set(CurrentState()->ResourcesWillLost);
    const auto& remainingTime = CurrentState()->RemainingTime;
    RemainingTime.Set(remainingTime ? FormatHelper::TimeLeft(*remainingTime, DateFormatModes::Short) : String(""));
}

void CapacityAlertPopupContext::Choose(bool takesAll) {
    // The popup closes before the choice is reported, so `CurrentState()` must still return the
    // state after this call.
    CloseImmediately();
    CurrentState()->SetChoice(takesAll);
}

}
