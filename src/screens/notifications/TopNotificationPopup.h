#pragma once

#include "view/layout/Swipes.h"
#include "view/shell/Popup.h"

namespace vantrel {

/// A banner that comes in below the title of the open screen, stays for some seconds, and leaves the way it came:
/// sooner when it is swiped away.
class TopNotificationPopup : public Popup {
    VANTREL_OBJECT(TopNotificationPopup)
    /// Runs whenever the banner is shown.
    Link<Tweener> Tween;
    Link<UUISwipeController> Swipe;
    /// Where it is to be seen.
    Link<RectTransform> Place;
    float DisplayDurationSeconds = 2.5f;

protected:
    void WhenCreated() override;
    void TakeState(const Ref<Object>& state) override;
    /// Another screen may have opened.
    void EachFrame() override { FindPlace(); }

private:
    void FindPlace();
    void Leave();

    float _top = 0;  // of its place, while no screen is open
    int32_t _shown = 0;
    bool _isLeaving = false;
};

}
