#include "engine/device/Screen.h"

#include "engine/FrameStep.h"

namespace vantrel {

namespace {

struct State {
    int32_t width = 1080;
    int32_t height = 1920;
    Rect safeArea{0, 0, 1080, 1920};
};
constinit State state;

}

VANTREL_FRAME_STEP(Reset, [] { state = State(); })

const EventNoExcept<>& Screen::Changed() {
    static const auto& changed = *new EventNoExcept<>("Screen.Changed");
    return changed;
}

int32_t Screen::Width() noexcept { return state.width; }
int32_t Screen::Height() noexcept { return state.height; }
Rect Screen::SafeArea() noexcept { return state.safeArea; }

/// Stores the new size of the picture, resets the safe area and raises `Changed`.
void Screen::SetSize(int32_t width, int32_t height) {
    if (width == state.width && height == state.height) return;
    state.width = std::max(width, 1);
    state.height = std::max(height, 1);
    // The safe area is the part of the screen without a notch or rounded corners. It is the whole screen until
    // `SetSafeArea` is called.
    state.safeArea = {0, 0, static_cast<float>(state.width), static_cast<float>(state.height)};
    Changed().Dispatch();
}

void Screen::SetSafeArea(const Rect& area) {
    if (area == state.safeArea) return;
    state.safeArea = area;
    Changed().Dispatch();
}

}
