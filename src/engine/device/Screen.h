#pragma once

#include "core/EventNoExcept.h"
#include "engine/math/Rect.h"

namespace vantrel {

/// The size of the picture that shows the game. Coordinates start in the lower left corner. The window sets these
/// values. Without a window, tests or the start of the program set them.
class Screen {
public:
    static int32_t Width() noexcept;
    static int32_t Height() noexcept;
    static float Dpi() noexcept;
    /// The part that isn't covered by a notch or rounded corners.
    static Rect SafeArea() noexcept;

    static void SetSize(int32_t width, int32_t height);
    static void SetDpi(float dpi) noexcept;
    static void SetSafeArea(const Rect& area);
    /// Raised when the size or the safe area has changed.
    static const EventNoExcept<>& Changed();
};

}
