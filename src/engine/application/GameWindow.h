#pragma once

#include "base/String.h"
#include "engine/math/Rect.h"

namespace vantrel {

struct WindowSettings {
    String Title = "";
    // The size in pixels. On smaller displays, the window is reduced and keeps its proportions.
    int32_t Width = 540;
    int32_t Height = 960;
    /// True for the window of the game itself. It opens as the player has left it in the last game. The first time, it
    /// is as high as the display allows, also if this is more than `Height`.
    bool IsRemembered = false;
};

/// The window of the game. In each frame, it passes the input of the mouse, the fingers and the keyboard to the engine,
/// and later shows the new picture. It also tells `Screen` its size, and `EngineApplication` whether the player can see
/// it. The engine can also run without a window.
class GameWindow {
public:
    /// Opens the window. Throws `DeviceException` if there is no display.
    static void Open(const WindowSettings& settings);
    static void Close();
    static bool IsOpen() noexcept;
    /// Call this when the text cursor moves. Beside the cursor, the desktop shows the text that an input method is
    /// still composing, for example for Chinese. The rectangle is in pixels, counted from the lower left corner of the
    /// window.
    static void SetCursorPlace(const Rect& pixels);
};

}
