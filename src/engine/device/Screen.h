#pragma once

#include "core/EventNoExcept.h"
#include "engine/math/Rect.h"

namespace vantrel {

/// The size of the picture that shows the game. Coordinates start in the lower left corner. The window sets the size.
/// Without a window, the size is 1080 x 1920 pixels, unless a test changes it.
class Screen {
public:
    static int32_t Width() noexcept;
    static int32_t Height() noexcept;
    /// The part that isn't covered by a notch or rounded corners.
    static Rect SafeArea() noexcept;

    static void SetSize(int32_t width, int32_t height);
    static void SetSafeArea(const Rect& area);
    /// Raised when the size or the safe area has changed.
    static const EventNoExcept<>& Changed();
};

}
