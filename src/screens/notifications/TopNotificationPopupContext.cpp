/*
 * Fills the popup from the banner in its state, and passes a tap and the closing on to that
 * state's callbacks.
 */
#include "screens/notifications/TopNotificationPopupContext.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(TopNotificationPopupContext, PopupContextBase,
    FIELD(DescriptionText), FIELD(Picture), FIELD(Rewards), METHOD(OnClick))

void TopNotificationPopupContext::Set() {
    const auto& banner = CurrentState()->Banner;
    DescriptionText.Set(banner.Text);
    Picture.Set(banner.Picture);
    Rewards->Set(banner.Rewards);
}

void TopNotificationPopupContext::OnClick() {
    // Copied first, so that the call after `ClosePopup` doesn't need the state any more.
    const auto onClick = CurrentState()->Banner.OnClick;
    ClosePopup();
    onClick.SafeInvoke();
}

void TopNotificationPopupContext::OnClosed() { CurrentState()->OnFinished.SafeInvoke(); }

}
