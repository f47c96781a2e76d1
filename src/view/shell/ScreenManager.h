#pragma once

#include "engine/cameras/Camera.h"
#include "view/shell/BaseView.h"

namespace vantrel {

/// Keeps what the player uses within the part of the screen that nothing covers.
class ScreenManager {
public:
    /// That part's share of the screen.
    static Vector2 SafeAreaToScreenCoeff();
    /// Lets a camera show what it shows between the safe area's lower and upper end.
    static void ConstrainCameraBySafeArea(Camera& camera);
};

/// The canvas of a view that is loaded into another one: drawn by the camera of its layer, as large as all screens.
class CanvasLayerSetupProvider : public Component {
    VANTREL_OBJECT(CanvasLayerSetupProvider)
    bool UseRootResolution = true;

protected:
    void WhenStarted() override;
};

/// The cover while the player has to wait.
class WaitingViewDataContext : public BaseView {
    VANTREL_OBJECT(WaitingViewDataContext)
protected:
    void WhenCreated() override;
};

}
