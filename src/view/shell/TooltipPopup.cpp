#include "view/shell/TooltipPopup.h"

#include <algorithm>
#include <cmath>

#include "base/Register.h"
#include "core/TimeCore.h"
#include "engine/cameras/Camera.h"
#include "engine/graphics/Canvas.h"
#include "engine/layout/Layout.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/ScrollView.h"

namespace vantrel {

VANTREL_TYPE(TooltipPopup, Popup, "Assets.Mobile.Views.Base.Popups.TooltipBasePopup",
    FIELD(Tooltip), FIELD(Arrow), METHOD(OnTap))

void TooltipPopup::TakeState(const Ref<Object>& state) {
    _state = state.As<TooltipState>();
    _isPlaced = false;
    if (_state) _left = _state->LifeTime;
    if (Arrow) Arrow->Node()->SetActive(static_cast<bool>(_state));
    Popup::TakeState(_state ? _state->Content : state);
}

void TooltipPopup::EachFrame() {
    if (!_state || !IsOpened()) return;
    _left -= TimeCore::DeltaTime();
    if (_left <= 0 || !_state->Target || !_state->Target->IsActive()) CloseSelf();
}

void TooltipPopup::EachFrameLate() {
    // At this moment the bubble contains all its texts, but nothing was drawn yet.
    if (!_state || !IsOpened() || std::exchange(_isPlaced, true) || !_state->Target) return;
    Place();
}

float TooltipPopup::PlaceBubble(float arrow, float arrowWidth, float bubbleWidth, float roomWidth) noexcept {
    const float middle = roomWidth / 2, half = bubbleWidth / 2;
    if (std::abs(arrow - middle) + arrowWidth / 2 <= half) return middle;
    if (arrow - half < 0) return half;
    if (arrow + half > roomWidth) return roomWidth - half;
    return arrow;
}

void TooltipPopup::Place() const {
    const auto* room = RectTransform::Of(Node().Get());
    const auto* targetCanvas = Canvas::Of(_state->Target->Node().Get());
    const auto* ownCanvas = Canvas::Of(Node().Get());
    if (!room || !targetCanvas || !ownCanvas || !Tooltip || !Arrow) return;
    Layout::Rebuild(Tooltip);
    const auto seesTarget = targetCanvas->Root().WorldCamera(), seesUs = ownCanvas->Root().WorldCamera();
    const auto toRoom = room->ToLocal();
    const auto find = [&](Vector3 point) {
        if (seesTarget) point = seesTarget->WorldToScreen(point);
        return toRoom.Point(seesUs ? seesUs->ScreenToWorld(point) : point);
    };
    const auto corners = _state->Target->WorldCorners();
    const auto bottom = find((corners[0] + corners[3]) * 0.5f), top = find((corners[1] + corners[2]) * 0.5f);

    // If there isn't enough space on the wanted side, use the other one.
    const float height = Tooltip->Height() + Arrow->Height();
    float above = room->Rect().Max().y - top.y;
    const float below = bottom.y - room->Rect().y;
    const auto endAbove = [&](const RectTransform& within) {
        above = std::min(above, find(within.WorldCorners()[1]).y - top.y);
    };
    // The tooltip must not cover the title of the screen, which is above the page, or the title of a card.
    if (const auto page = _state->Target->Node()->GetInParents<ScrollView>())
        endAbove(*RectTransform::Of(page->Node().Get()));
    for (auto node = _state->Target->Node()->Parent(); node; node = node->Parent()) {
        const auto* card = node->Get<Image>() ? RectTransform::Of(node.Get()) : nullptr;
        if (!card || bottom.y - find(card->WorldCorners()[0]).y < height) continue;
        endAbove(*card);
        break;
    }
    bool isBelow = _state->Align == DescriptionPopupAlignes::Bottom;
    if ((isBelow ? below : above) < height) isBelow = below > above;

    const auto& at = isBelow ? bottom : top;
    constexpr float margin = 20;
    const float left = room->Rect().x + margin;
    Arrow->SetLocalPosition({at.x, at.y, 0});
    Arrow->SetLocalAngles({0, 0, isBelow ? 180.0f : 0});
    Tooltip->SetPivot({0.5f, isBelow ? 1.0f : 0});
    Tooltip->SetLocalPosition(
        {left + PlaceBubble(at.x - left, Arrow->Width(), Tooltip->Width(), room->Width() - 2 * margin),
         at.y + (isBelow ? -Arrow->Height() : Arrow->Height()), 0});
}

}
