#pragma once

#include "view/layout/Swipes.h"
#include "view/shell/Popup.h"

namespace vantrel {

/// A banner below the title of the open screen. If no screen is open, it is where the template places it. It moves in,
/// stays visible for some seconds and moves out again. The player can swipe it away earlier.
class TopNotificationPopup : public Popup {
    VANTREL_OBJECT(TopNotificationPopup)
    /// The animation that runs when the banner appears.
    Link<Tweener> Tween;
    Link<UUISwipeController> Swipe;
    /// The rectangle in which the banner is visible.
    Link<RectTransform> Place;
    float DisplayDurationSeconds = 2.5f;

protected:
    void WhenCreated() override;
    void SetState(const Ref<Object>& state) override;
    /// The player may open another screen at any time, so look for the right place in each frame.
    void EachFrame() override { FindPlace(); }

private:
    void FindPlace();
    void Leave();

    Vector2 _placeWithoutScreen;  // the position of `Place` while no screen is open
    int32_t _bannerNumber = 0;  // how many banners were shown; tells them apart
    bool _isLeaving = false;
};

}
