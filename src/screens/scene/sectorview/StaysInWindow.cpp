#include "screens/scene/sectorview/StaysInWindow.h"

#include <algorithm>

#include "base/Register.h"
#include "engine/cameras/Camera.h"
#include "engine/layout/RectTransform.h"
#include "engine/nodes/SceneNode.h"
#include "screens/scene/MainSceneView.h"
#include "screens/scene/sectorview/SectorView.h"

namespace vantrel {

VANTREL_TYPE(StaysInWindow, Component, nullptr)

/// Moves the sign of a building sideways so that it doesn't leave the window.
void StaysInWindow::EachFrameLate() {
    static constexpr float Margin = 8;  // pixels
    auto& sign = *RectTransform::Of(Node().Get());
    const auto& sector = MainSceneView::Modules.Sector();
    const auto camera = sector && sector->SectorCamera ? sector->SectorCamera->GetCamera() : Link<Camera>();
    if (!camera) return;
    const auto corners = sign.WorldCorners();  // 0 is the lower left corner, and 2 is the upper right one
    const float left = camera->WorldToScreen(corners[0]).x, right = camera->WorldToScreen(corners[2]).x;
    if (right <= left) return;
    const float unitsPerPixel = sign.Width() / (right - left);
    // The sign still has the shift of the last frame. Subtract it, so that the sign can return to its original place.
    const float shift = sign.AnchoredPosition().x / unitsPerPixel;
    // If `outsideLeft` is positive, the sign is outside on the left and must move to the right. If `outsideRight` is
    // negative, the sign is outside on the right and must move to the left.
    const float outsideLeft = Margin - (left - shift),
                outsideRight = static_cast<float>(camera->PixelWidth()) - Margin - (right - shift);
    sign.SetAnchoredPosition({(std::max(outsideLeft, 0.f) + std::min(outsideRight, 0.f)) * unitsPerPixel, 0});
}

}
