#pragma once

#include "view/layout/Swipes.h"
#include "view/shell/Popup.h"

namespace vantrel {

/// A banner that comes in, stays for some seconds, and leaves the way it came: sooner when it is swiped away.
class TopNotificationPopup : public Popup {
    VANTREL_OBJECT(TopNotificationPopup)
    /// Runs whenever the banner is shown.
    Link<Tweener> Tween;
    Link<UUISwipeController> Swipe;
    int32_t DisplayDurationSeconds = 3;

protected:
    void WhenCreated() override;
    void TakeState(const Ref<Object>& state) override;

private:
    void Leave();

    int32_t _shown = 0;
    bool _isLeaving = false;
};

}
