#include "view/layout/ScrollControls.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(TallBoxScroll, Component, FIELD(Box))
VANTREL_TYPE(WayToTop, Component, FIELD(Button))
VANTREL_TYPE(UUIResetViewportListenerBinding, TriggerBinding)

/// Lets the player scroll `Box`, for example a popup, if it is higher than the screen. `excess` is the height that
/// doesn't fit.
void TallBoxScroll::EachFrameLate() {
    const auto* screenArea = RectTransform::Of(Node().Get());
    if (!Box || !screenArea) return;
    const float scale = Box->LocalScale().y, excess = Box->Height() * scale - screenArea->Height();
    const float scaleBefore = std::exchange(_scale, scale), excessBefore = std::exchange(_excess, excess);
    // Do nothing if the height hasn't changed, or if the box has never been too high.
    if (excess == excessBefore || (!_scroll && excess <= 0)) return;
    if (!_scroll) {
        _positionIfFits = Box->AnchoredPosition();
        _scroll = Node()->Add<vantrel::ScrollView>();
        _scroll->Content = Box;
        _scroll->Horizontal = false;
    }
    _scroll->SetEnabled(excess > 0);
    // Show the top of the box when it becomes too high. A popup opens with an animation that enlarges it, so show the
    // top in each frame of this animation. After that, keep the position, because the player may have scrolled.
    const bool isNew = excessBefore <= 0 || scaleBefore != 1;
    if (excess <= 0)
        Box->SetAnchoredPosition(_positionIfFits);
    else if (isNew)
        _scroll->SetNormalizedPosition({0, 1});
}

/// Shows the button if the player has scrolled down by more than the visible height.
void WayToTop::EachFrameLate() {
    const auto view = Node()->Parent()->Get<vantrel::ScrollView>();
    if (!Button || !view || !view->Content) return;
    const auto seen = view->SeenOf(*view->Content);
    Button->SetActive(view->Content->Rect().Max().y - seen.Max().y > seen.height);
}

void UUIResetViewportListenerBinding::DoAction() {
    if (auto* rect = RectTransform::Of(Node().Get())) rect->SetOffsetMax({rect->OffsetMax().x, 0});
}

}
