#pragma once

#include "engine/cameras/Camera.h"
#include "engine/math/Vector2.h"

namespace vantrel {

/// Keeps what the player uses within the part of the screen that nothing covers.
class ScreenManager {
public:
    /// That part's share of the screen.
    static Vector2 SafeAreaToScreenCoeff();
    /// Lets a camera show what it shows between the safe area's lower and upper end.
    static void ConstrainCameraBySafeArea(Camera& camera);
};

}
