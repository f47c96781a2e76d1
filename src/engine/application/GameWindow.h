#pragma once

#include "base/String.h"

namespace vantrel {

struct WindowSettings {
    String Title = "";
    // Pixels. Where the display is smaller the window keeps its shape, with some room for a frame.
    int32_t Width = 540;
    int32_t Height = 960;
};

/// The window in which the player sees and uses the screen. From then on each frame begins with what mouse, fingers and
/// keys have done, and ends with the new picture; `Screen`, `FullScreen` and `EngineApplication` follow the window.
/// Without one the engine runs all the same.
class GameWindow {
public:
    /// Throws `DeviceException` where there is no display.
    static void Open(const WindowSettings& settings);
    static void Close();
    static bool IsOpen() noexcept;
};

}
