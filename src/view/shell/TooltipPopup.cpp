#include "view/shell/TooltipPopup.h"

#include <algorithm>
#include <cmath>

#include "base/Register.h"
#include "core/TimeCore.h"
#include "engine/cameras/Camera.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Canvas.h"
#include "engine/input/Input.h"
#include "engine/input/Pointers.h"
#include "engine/input/TapGuard.h"
#include "engine/layout/Layout.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/ScrollView.h"
#include "engine/widgets/Slider.h"

namespace vantrel {

VANTREL_TYPE(TooltipPopup, Popup, FIELD(Tooltip), FIELD(Arrow), METHOD(OnTap))

void TooltipPopup::SetState(const Ref<Object>& state) {
    // `state` is either a `TooltipState`, which contains the state for the context, or directly the state for the
    // context. In the second case, the tooltip has no target to point at, so it has no arrow.
    _state = state.As<TooltipState>();
    _isPlaced = false;
    if (_state) _remainingTime = _state->LifeTime;
    if (Arrow) Arrow->Node()->SetActive(static_cast<bool>(_state));
    Popup::SetState(_state ? _state->Content : state);
}

void TooltipPopup::EachFrame() {
    if (!_state || !IsOpened()) return;
    _remainingTime -= TimeCore::DeltaTime();
    if (_remainingTime <= 0 || !_state->Target || !_state->Target->IsActive()) return CloseSelf();
    CloseIfTouchedBeside();
}

/// Closes the tooltip if a finger has just touched the button that has opened it, or the screen outside all tooltips.
/// Otherwise the tooltip could cover a popup that this touch opens. A touch on another tooltip doesn't count, because
/// it can be the description of a reward in this tooltip.
void TooltipPopup::CloseIfTouchedBeside() {
    // Ignore touches right after the tooltip has opened. They can belong to a double tap on the button that opens it.
    if (TapGuard::IgnoresAll()) return;
    for (const auto& touch : Input::Touches()) {
        if (touch.phase != TouchPhase::Began) continue;
        const auto hit = Pointers::HitAt(touch.position).node;
        // The button that has opened the tooltip must not open it again. It can be in another tooltip. A slider must
        // not move, because the player may not notice that the number has changed.
        const auto opener = Pointers::FindHandler<IHandlesPointerClick>(_state->Target->Node());
        const auto touched = Pointers::FindHandler<IHandlesPointerClick>(hit);
        if (touched == opener || (touched && touched->Get<HandleWidget>()))
            Pointers::CancelClicks();
        else if (hit && hit->GetInParents<TooltipPopup>())
            continue;
        CloseSelf();
    }
}

/// Places the tooltip in its first frame. Later, closes it if its target has moved. The place depends on the size of
/// the bubble. `EachFrameLate` is called when the bubble already contains its texts, but before it is drawn.
void TooltipPopup::EachFrameLate() {
    if (!_state || !_state->Target || !IsOpened()) return;
    if (_isPlaced) {
        // When the player scrolls, the target moves away, and the arrow would point at something else. So close the
        // tooltip. Ignore small movements.
        const float tolerance = static_cast<float>(Screen::Height()) / 50;
        if ((GetTargetPosition() - _startPosition).Length() > tolerance) CloseSelf();
        return;
    }
    _isPlaced = true;
    _startPosition = GetTargetPosition();
    Place();
}

/// Returns the position of the target's centre on the screen, in pixels.
Vector2 TooltipPopup::GetTargetPosition() const {
    const auto& target = *_state->Target;
    auto position = target.ToWorld().Point(target.Rect().Center());
    const auto* canvas = Canvas::Of(target.Node().Get());
    if (const auto camera = canvas ? canvas->Root().WorldCamera() : nullptr) position = camera->WorldToScreen(position);
    return {position.x, position.y};
}

/// The bubble must touch the arrow and stay on the screen.
float TooltipPopup::PlaceBubble(float arrow, float arrowWidth, float bubbleWidth, float screenWidth) noexcept {
    const float middle = screenWidth / 2, half = bubbleWidth / 2;
    // Put the bubble in the middle of the screen if it touches the whole width of the arrow there.
    if (std::abs(arrow - middle) + arrowWidth / 2 <= half) return middle;
    // Otherwise, centre the bubble on the arrow, but keep it on the screen.
    if (arrow - half < 0) return half;
    if (arrow + half > screenWidth) return screenWidth - half;
    return arrow;
}

/// Places the tooltip above or below its target. Prefers the side `Align`, but uses the other one if the tooltip
/// doesn't fit or would cover a title.
void TooltipPopup::Place() const {
    const auto* popupArea = RectTransform::Of(Node().Get());
    const auto* targetCanvas = Canvas::Of(_state->Target->Node().Get());
    const auto* ownCanvas = Canvas::Of(Node().Get());
    if (!popupArea || !targetCanvas || !ownCanvas || !Tooltip || !Arrow) return;
    Layout::Rebuild(Tooltip);
    const auto targetCamera = targetCanvas->Root().WorldCamera(), ownCamera = ownCanvas->Root().WorldCamera();
    const auto toPopup = popupArea->ToLocal();
    // The target and this popup can be drawn by different cameras. Converts a position in the target's canvas to the
    // position in this popup that appears at the same place on the screen.
    const auto convert = [&](Vector3 point) {
        if (targetCamera) point = targetCamera->WorldToScreen(point);
        return toPopup.Point(ownCamera ? ownCamera->ScreenToWorld(point) : point);
    };
    const auto corners = _state->Target->WorldCorners();
    // The corners are, in this order: bottom left, top left, top right, bottom right.
    const auto bottom = convert((corners[0] + corners[3]) * 0.5f), top = convert((corners[1] + corners[2]) * 0.5f);

    // Calculate the free space above and below the target.
    const float height = Tooltip->Height() + Arrow->Height();
    float above = popupArea->Rect().Max().y - top.y;
    const float below = bottom.y - popupArea->Rect().y;
    const auto limitSpaceAbove = [&](const RectTransform& area) {
        above = std::min(above, convert(area.WorldCorners()[1]).y - top.y);
    };
    // The title of the screen is above the scrolling page. The tooltip must not cover this title, so the free space
    // ends at the upper edge of the page.
    if (const auto page = _state->Target->Node()->GetInParents<ScrollView>())
        limitSpaceAbove(*RectTransform::Of(page->Node().Get()));
    for (auto node = _state->Target->Node()->Parent(); node; node = node->Parent()) {
        const auto* card = node->Get<Image>() ? RectTransform::Of(node.Get()) : nullptr;
        if (!card) continue;
        // The target can be on a card, which is an image with a title and rows below the title. Above the first row, a
        // tooltip would cover the title. So count only the space inside the card. It is too small above the first row,
        // so the tooltip appears below this row. Don't limit the space if the tooltip doesn't fit into the card below
        // the target.
        const float spaceBelowInCard = bottom.y - convert(card->WorldCorners()[0]).y;
        if (spaceBelowInCard < height) continue;
        limitSpaceAbove(*card);
        break;
    }
    // If the tooltip doesn't fit on the side `Align`, use the side with more space.
    bool isBelow = _state->Align == DescriptionPopupAlignment::Bottom;
    if ((isBelow ? below : above) < height) isBelow = below > above;

    const auto& target = isBelow ? bottom : top;
    constexpr float Margin = 20;
    const float left = popupArea->Rect().x + Margin;
    Arrow->SetLocalPosition({target.x, target.y, 0});
    // The picture of the arrow points down. Below the target, it must point up.
    Arrow->SetLocalAngles({0, 0, isBelow ? 180.0f : 0});
    Tooltip->SetPivot({0.5f, isBelow ? 1.0f : 0});
    const float besideArrow = target.y + (isBelow ? -Arrow->Height() : Arrow->Height());
    // If there isn't enough space, cover the target, because the whole tooltip must be readable.
    const float edge = isBelow ? std::max(besideArrow, popupArea->Rect().y + Tooltip->Height())
                               : std::min(besideArrow, popupArea->Rect().Max().y - Tooltip->Height());
    if (edge != besideArrow) Arrow->Node()->SetActive(false);
    Tooltip->SetLocalPosition(
        {left + PlaceBubble(target.x - left, Arrow->Width(), Tooltip->Width(), popupArea->Width() - 2 * Margin), edge,
         0});
}

}
