#include "screens/notifications/TopNotificationPopup.h"

#include "base/Register.h"
#include "engine/layout/RectTransform.h"
#include "engine/nodes/SceneNode.h"
#include "engine/nodes/Transform.h"
#include "view/shell/Form.h"
#include "view/widgets/Tabs.h"
#include "viewmodel/AppViewModel.h"

namespace vantrel {

VANTREL_TYPE(TopNotificationPopup, Popup, "Assets.Mobile.Views.Base.Popups.TopNotificationPopup",
             FIELD(Tween), FIELD(Swipe), FIELD(Place), FIELD(DisplayDurationSeconds))

void TopNotificationPopup::WhenCreated() {
    Popup::WhenCreated();
    _top = Place->AnchoredPosition().y;
    if (Swipe) Swipe->Swiped.Subscribe([this](SwipeDirections) { Leave(); });
}

/// Shows a notification for some seconds.
void TopNotificationPopup::SetState(const Ref<Object>& state) {
    Popup::SetState(state);
    if (std::exchange(_isLeaving, false) && Tween) {
        Tween->ClearSubscribers();
        Tween->Play();
    }
    CallLater(DisplayDurationSeconds, [this, shown = ++_shown] {
        if (shown == _shown) Leave();
    });
}

/// Returns where a banner between `top` and `bottom` has to begin so that it covers no row of tabs. Heights count from
/// the upper edge of the screen and are negative. Some pages have tabs of their own below those of the screen.
static float BelowTabs(const SceneNode& form, float top, float bottom, float gap) {
    const auto& screen = *RectTransform::Of(&form);
    const auto toScreen = screen.Node()->Transform()->ToLocal();
    const float upperEdge = screen.Rect().Max().y;
    for (const auto& tabs : form.GetAllBelow<UUITabManager>()) {
        const auto* row = RectTransform::Of(tabs->Node().Get());
        if (!row) continue;
        const auto corners = row->WorldCorners();  // in the order lower left, upper left, upper right, lower right
        const float rowBottom = toScreen.Point(corners[0]).y - upperEdge;
        const float rowTop = toScreen.Point(corners[1]).y - upperEdge;
        if (rowTop <= bottom || rowBottom >= top) continue;
        bottom += rowBottom - gap - top;
        top = rowBottom - gap;
    }
    return top;
}

/// Places the notification below the header and the tabs of the open screen.
void TopNotificationPopup::FindPlace() {
    static constexpr float Gap = 12;
    float top = _top;
    if (const auto form = AppViewModel::Forms()->CurrentForm().As<Form>()) {
        for (const std::string_view part : {"Header", "Tabs"}) {
            const auto node = form->Node()->FindChild(part);
            if (!node || !node->IsActive()) continue;
            const auto& rect = *RectTransform::Of(node.Get());
            top = std::min(top, rect.AnchoredPosition().y - rect.Rect().height - Gap);
        }
        if (Swipe) top = BelowTabs(*form->Node(), top, top - RectTransform::Of(Swipe->Node().Get())->Height(), Gap);
    }
    Place->SetAnchoredPosition({0, top});
}

/// Moves the notification out of the screen and closes it.
void TopNotificationPopup::Leave() {
    if (!IsOpened() || std::exchange(_isLeaving, true)) return;
    const Action<> close = [this, shown = _shown] {
        if (shown == _shown) CloseSelf();
    };
    if (!Tween) return close();
    Tween->AddOnFinished(close, true);
    Tween->PlayReverse();
}

}
