#include "screens/notifications/TopNotificationPopup.h"

#include "base/Register.h"
#include "engine/layout/RectTransform.h"
#include "engine/nodes/SceneNode.h"
#include "view/shell/Form.h"
#include "viewmodel/AppViewModel.h"

namespace vantrel {

VANTREL_TYPE(TopNotificationPopup, Popup, "Assets.Mobile.Views.Base.Popups.TopNotificationPopup",
             FIELD(Tween), FIELD(Swipe), FIELD(Place), FIELD(DisplayDurationSeconds))

void TopNotificationPopup::WhenCreated() {
    Popup::WhenCreated();
    _top = Place->AnchoredPosition().y;
    if (Swipe) Swipe->Swiped.Subscribe([this](SwipeDirections) { Leave(); });
}

void TopNotificationPopup::TakeState(const Ref<Object>& state) {
    Popup::TakeState(state);
    if (std::exchange(_isLeaving, false) && Tween) {
        Tween->ClearSubscribers();
        Tween->Play();
    }
    CallLater(DisplayDurationSeconds, [this, shown = ++_shown] {
        if (shown == _shown) Leave();
    });
}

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
    }
    Place->SetAnchoredPosition({0, top});
}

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
