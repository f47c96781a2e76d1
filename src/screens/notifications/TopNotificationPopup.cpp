#include "screens/notifications/TopNotificationPopup.h"

#include <algorithm>

#include "base/Register.h"
#include "engine/graphics/CanvasGroup.h"
#include "engine/layout/RectTransform.h"
#include "engine/nodes/SceneNode.h"
#include "engine/nodes/Transform.h"
#include "screens/notifications/TopNotificationPopupContext.h"
#include "screens/scene/MainSceneContext.h"
#include "screens/scene/MainSceneManager.h"
#include "view/shell/Form.h"
#include "view/widgets/Tabs.h"
#include "viewmodel/AppViewModel.h"

namespace vantrel {

VANTREL_TYPE(TopNotificationPopup, Popup, FIELD(Tween), FIELD(Swipe), FIELD(Place), FIELD(DisplayDurationSeconds))

void TopNotificationPopup::WhenCreated() {
    Popup::WhenCreated();
    _placeWithoutScreen = Place->AnchoredPosition();
    if (Swipe) Swipe->Swiped.Subscribe([this](SwipeDirections) { Leave(); });
}

/// Shows a banner for `DisplayDurationSeconds`, or longer if there is much to read. If the previous banner is just
/// moving out of the screen, the new banner starts at the present position of the previous one.
void TopNotificationPopup::SetState(const Ref<Object>& state) {
    Popup::SetState(state);
    const bool wasLeaving = _isLeaving;
    _isLeaving = false;
    if (wasLeaving && Tween) {
        Tween->ClearSubscribers();  // `Leave` has added one that would close the popup
        Tween->Play();
    }
    ++_bannerNumber;
    // The player may be about to tap a button that the banner now covers. So let taps go through the banner for a
    // moment.
    constexpr float UnseenSeconds = 0.8f;
    const auto setTappable = [this](bool isTappable) {
        Place->Node()->Get<CanvasGroup>()->BlocksRaycasts = isTappable;
    };
    setTappable(false);
    CallLater(UnseenSeconds, [this, setTappable, bannerNumber = _bannerNumber] {
        if (bannerNumber == _bannerNumber) setTappable(true);
    });
    // When the time is over, close the popup only if it still shows the same banner.
    const float readingTime = state.Cast<TopNotificationState>()->Banner.ReadingTime();
    CallLater(std::max(DisplayDurationSeconds, readingTime), [this, bannerNumber = _bannerNumber] {
        if (bannerNumber == _bannerNumber) Leave();
    });
}

/// Moves a banner down if it would cover a row of tabs. `top` and `bottom` are the edges of the banner. Returns the new
/// upper edge, or `top` if no tabs are in the way. Heights are 0 at the top of the screen and negative below it.
static float BelowTabs(const SceneNode& form, float top, float bottom, float gap) {
    const auto& screen = *RectTransform::Of(&form);
    const auto toScreen = screen.Node()->Transform()->ToLocal();
    const float upperEdge = screen.Rect().Max().y;
    const float height = top - bottom;
    for (const auto& tabs : form.GetAllBelow<UUITabManager>()) {
        const auto* row = RectTransform::Of(tabs->Node().Get());
        if (!row) continue;
        const auto corners = row->WorldCorners();  // in the order lower left, upper left, upper right, lower right
        const float rowBottom = toScreen.Point(corners[0]).y - upperEdge;
        const float rowTop = toScreen.Point(corners[1]).y - upperEdge;
        const bool isCovered = rowTop > bottom && rowBottom < top;
        if (!isCovered) continue;
        top = rowBottom - gap;
        bottom = top - height;
    }
    return top;
}

/// Places the notification below the header and the tabs of the open screen.
void TopNotificationPopup::FindPlace() {
    static constexpr float Gap = 12;
    const auto form = AppViewModel::Forms()->CurrentForm().As<Form>();
    if (!form) {
        // If a list of jobs is open, cover the resources at the top instead of the list's buttons. The banner is higher
        // than the resources, so its upper edge is outside the screen.
        static constexpr Vector2 OverResources{0, 12};
        const auto scene = MainSceneManager::Scene();
        return Place->SetAnchoredPosition(scene && scene->IsActionPanelOpen ? OverResources : _placeWithoutScreen);
    }
    float top = -Gap;
    for (const std::string_view part : {"Header", "Tabs"}) {
        const auto node = form->Node()->FindChild(part);
        if (!node || !node->IsActive()) continue;
        const auto& rect = *RectTransform::Of(node.Get());
        top = std::min(top, rect.AnchoredPosition().y - rect.Rect().height - Gap);
    }
    // `Swipe` is a component of the banner's node, so this node has the height of the banner.
    if (Swipe) top = BelowTabs(*form->Node(), top, top - RectTransform::Of(Swipe->Node().Get())->Height(), Gap);
    Place->SetAnchoredPosition({0, top});
}

/// Moves the banner out of the screen and then closes the popup. If a new banner has appeared in the meantime, the
/// popup stays open.
void TopNotificationPopup::Leave() {
    if (!IsOpened() || _isLeaving) return;
    _isLeaving = true;
    const Action<> close = [this, bannerNumber = _bannerNumber] {
        if (bannerNumber == _bannerNumber) CloseSelf();
    };
    if (!Tween) return close();
    Tween->AddOnFinished(close, /*oneShot=*/true);
    Tween->PlayReverse();
}

}
