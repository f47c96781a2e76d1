#include "screens/notifications/TopNotificationPopup.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(TopNotificationPopup, Popup, "Assets.Mobile.Views.Base.Popups.TopNotificationPopup",
             FIELD(Tween), FIELD(Swipe), FIELD(DisplayDurationSeconds))

void TopNotificationPopup::WhenCreated() {
    Popup::WhenCreated();
    if (Swipe) Swipe->Swiped.Subscribe([this](SwipeDirections) { Leave(); });
}

void TopNotificationPopup::TakeState(const Ref<Object>& state) {
    Popup::TakeState(state);
    if (std::exchange(_isLeaving, false) && Tween) {
        Tween->ClearSubscribers();
        Tween->Play();
    }
    CallLater(static_cast<float>(DisplayDurationSeconds), [this, shown = ++_shown] {
        if (shown == _shown) Leave();
    });
}

void TopNotificationPopup::Leave() {
    if (!IsOpened() || std::exchange(_isLeaving, true)) return;
    const Action<> close = [this, shown = _shown] {
        if (shown == _shown) CloseSelf();
    };
    if (!Tween) return close();
    Tween->AddOnFinished(close, true);
    Tween->PlayReverse();
}

}
