#include "screens/scene/sectorview/StaysInWindow.h"

#include <algorithm>

#include "base/Register.h"
#include "engine/cameras/Camera.h"
#include "engine/layout/RectTransform.h"
#include "engine/nodes/SceneNode.h"
#include "screens/scene/MainSceneView.h"
#include "screens/scene/sectorview/SectorView.h"

namespace vantrel {

VANTREL_TYPE(StaysInWindow, Component)

/// Moves the text above a building sideways, as far as needed to keep the text within the window.
void StaysInWindow::EachFrameLate() {
    static constexpr float Margin = 8;  // pixels
    auto* rect = RectTransform::Of(Node().Get());
    const auto& sector = MainSceneView::Modules.Sector();
    const auto camera = sector && sector->SectorCamera ? sector->SectorCamera->GetCamera() : Link<Camera>();
    if (!rect || !camera) return;
    auto& text = *rect;
    const auto corners = text.WorldCorners();  // 0 is the lower left corner, and 2 is the upper right one
    const float left = camera->WorldToScreen(corners[0]).x, right = camera->WorldToScreen(corners[2]).x;
    if (right <= left) return;
    const float unitsPerPixel = text.Width() / (right - left);
    // The last frame has already moved the text by `oldShift`. Find out where its edges would be without this.
    const float oldShift = text.AnchoredPosition().x / unitsPerPixel;
    const float originalLeft = left - oldShift, originalRight = right - oldShift;
    // A text that leaves the window on the left must move to the right, which is a positive shift. A text that leaves
    // the window on the right must move to the left, which is a negative shift.
    const float shiftFromLeftEdge = std::max(Margin - originalLeft, 0.f);
    const float shiftFromRightEdge =
        std::min(static_cast<float>(camera->PixelWidth()) - Margin - originalRight, 0.f);
    text.SetAnchoredPosition({(shiftFromLeftEdge + shiftFromRightEdge) * unitsPerPixel, 0});
}

}
