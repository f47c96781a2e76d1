#include "engine/application/WindowPlace.h"

#include <algorithm>
#include <cstdio>

#include "base/text/Format.h"
#include "core/settings/LocalSettings.h"

namespace vantrel {

namespace {

constexpr const char* RectKey = "GameWindow.Rect";
constexpr const char* DisplayKey = "GameWindow.Display";  // the index of the display
constexpr const char* MaximizedKey = "GameWindow.IsMaximised";
constexpr const char* FullScreenKey = "GameWindow.IsFullScreen";

/// Returns the stored place and size. If there are none or the window would be too small to find, returns the middle of
/// the stored display and the size of `first`.
SDL_Rect LoadRect(const SDL_Rect& first) {
    const LocalSettings settings;
    // Use the last display if the stored one is gone.
    const int index = std::clamp(settings.GetInt(DisplayKey), 0, std::max(SDL_GetNumVideoDisplays() - 1, 0));
    const int middle = SDL_WINDOWPOS_CENTERED_DISPLAY(static_cast<uint32_t>(index));
    const SDL_Rect inMiddle{middle, middle, first.w, first.h};
    SDL_Rect rect;
    int frameWidth, frameHeight;
    const auto text = settings.GetString(RectKey);
    if (std::sscanf(text.CStr(), "%d %d %d %d %d %d", &rect.x, &rect.y, &rect.w, &rect.h, &frameWidth,
                    &frameHeight) != 6 ||
        std::min(rect.w, rect.h) < 100)
        return inMiddle;
    SDL_Rect display;
    if (SDL_GetDisplayUsableBounds(index, &display)) return inMiddle;
    // A maximised window keeps its earlier position, which can be on another display. These lines move the window to
    // the stored display.
    rect.w = std::min(rect.w, display.w - frameWidth);
    rect.h = std::min(rect.h, display.h - frameHeight);
    rect.x = std::clamp(rect.x, display.x, display.x + display.w - frameWidth - rect.w);
    rect.y = std::clamp(rect.y, display.y, display.y + display.h - frameHeight - rect.h);
    return rect;
}

}

WindowPlace WindowPlace::Load(const SDL_Rect& first) {
    const LocalSettings settings;
    return {LoadRect(first), settings.GetInt(MaximizedKey) != 0, settings.GetInt(FullScreenKey) != 0};
}

void WindowPlace::Store(SDL_Window* window) {
    const uint32_t flags = SDL_GetWindowFlags(window);
    if (flags & SDL_WINDOW_MINIMIZED) return;  // SDL doesn't know whether the window will be maximised again
    const bool isMaximized = flags & SDL_WINDOW_MAXIMIZED;
    const bool isFullScreen = flags & SDL_WINDOW_FULLSCREEN;
    LocalSettings settings;
    settings.SetInt(DisplayKey, std::max(SDL_GetWindowDisplayIndex(window), 0));
    settings.SetInt(MaximizedKey, isMaximized);
    settings.SetInt(FullScreenKey, isFullScreen);
    if (isMaximized || isFullScreen) return;
    SDL_Rect rect;
    SDL_GetWindowPosition(window, &rect.x, &rect.y);
    SDL_GetWindowSize(window, &rect.w, &rect.h);
    int top = 0, left = 0, bottom = 0, right = 0;  // the frame
    SDL_GetWindowBordersSize(window, &top, &left, &bottom, &right);
    settings.SetString(RectKey, Format("{0} {1} {2} {3} {4} {5}", rect.x - left, rect.y - top, rect.w, rect.h,
                                       left + right, top + bottom));
}

}
