#pragma once

#include "core/EventNoExcept.h"
#include "engine/math/Rect.h"

namespace vantrel {

/// What the game is shown on, in pixels from the lower left corner. The window tells it; without one it stays as a test
/// or the program's start has set it.
class Screen {
public:
    static int32_t Width() noexcept;
    static int32_t Height() noexcept;
    static float Dpi() noexcept;
    /// The part that no notch or rounded corner covers.
    static Rect SafeArea() noexcept;

    static void SetSize(int32_t width, int32_t height);
    static void SetDpi(float dpi) noexcept;
    static void SetSafeArea(const Rect& area);
    /// Its size or safe area.
    static const EventNoExcept<>& Changed();
};

}
