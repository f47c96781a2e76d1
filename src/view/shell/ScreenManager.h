#pragma once

#include "engine/cameras/Camera.h"
#include "engine/math/Vector2.h"

namespace vantrel {

/// Keeps the user interface inside the safe area of the screen. A notch or rounded corners don't cover this area.
class ScreenManager {
public:
    /// Returns the size of the safe area relative to the screen, from 0 to 1.
    static Vector2 SafeAreaToScreenRatio();
    /// Makes a camera draw only between the lower and the upper edge of the safe area.
    static void ConstrainCameraBySafeArea(Camera& camera);
};

}
