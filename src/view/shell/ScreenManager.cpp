#include "view/shell/ScreenManager.h"

#include <algorithm>

#include "engine/device/Screen.h"

namespace vantrel {

Vector2 ScreenManager::SafeAreaToScreenRatio() {
    const auto safe = Screen::SafeArea().Size();
    return {safe.x / static_cast<float>(std::max(Screen::Width(), 1)),
            safe.y / static_cast<float>(std::max(Screen::Height(), 1))};
}

void ScreenManager::ConstrainCameraBySafeArea(Camera& camera) {
    const float height = SafeAreaToScreenRatio().y;
    const float bottom = Screen::SafeArea().y / static_cast<float>(std::max(Screen::Height(), 1));
    // The viewport is relative to the screen: 0 is the lower edge and 1 the upper edge.
    camera.Viewport.y = bottom + camera.Viewport.y * height;
    camera.Viewport.height *= height;
}

}
