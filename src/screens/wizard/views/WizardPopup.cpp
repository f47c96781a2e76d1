#include "screens/wizard/views/WizardPopup.h"

#include "base/Register.h"
#include "core/StaticEvent.h"
#include "core/TimeCore.h"
#include "engine/animation/Animator.h"
#include "engine/cameras/Camera.h"
#include "engine/graphics/Canvas.h"
#include "engine/layout/Layout.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/Image.h"
#include "screens/notifications/NotificationsContext.h"
#include "screens/wizard/views/WizardClients.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(WizardPopupContext, PopupContextBase, "Assets.Mobile.ViewModel.Base.Popups.WizardPopupContextStub",
    FIELD(PopupState))
VANTREL_TYPE(WizardPopup, Popup, "Assets.Mobile.Views.Base.Popups.WizardPopup",
    FIELD(InternalPointer), FIELD(InternalPointerDefaultSize), FIELD(BlockerParts), FIELD(Tooltip),
    FIELD(TopTooltipPointer), FIELD(BottomTooltipPointer), FIELD(NextButton), FIELD(CloseButton), FIELD(Blocker),
    FIELD(Animator))

/// In seconds.
static constexpr float CoverDelay = 0.5f;
/// Between the tooltip and what it tells of, in parts of the screen's height.
static constexpr float TooltipMargin = 0.03f;

Link<SceneNode>& WizardPopup::CurrentTarget() {
    static auto& target = *new Link<SceneNode>();
    return target;
}

void WizardPopup::TakeState(const Ref<Object>& state) {
    Popup::TakeState(state);
    _step = state.Cast<WizardStepUIState>();
    for (const auto& part : BlockerParts) {
        part->Node()->SetActive(_step->ShowLockedZone || _step->ShowPointingShade);
        const auto image = part->Node()->Get<Image>();
        image->SetColor({0, 0, 0, _step->ShowPointingShade ? _step->PointingShadeValue : 0});
        image->SetRaycastTarget(_step->ShowLockedZone);
    }
    NextButton->Action = Blocker->Action = _step->NextButtonAction;
    CloseButton->Action = _step->CloseButtonAction;
    Blocker->SetEnabled(_step->AllowBlockerAcceptClicks);
    Tooltip->Node()->SetActive(!_step->ShowGirl && !String::IsNullOrEmpty(_step->Text));
    const auto& look = _step->AnimationState;
    if (Animator && _step->ShowGirl && look && !String::IsNullOrEmpty(look->Name))
        Animator->SetInteger(look->Name, look->IntegerValue);
    StaticEvent::DispatchEnqueue(GlobalEventWizardActiveStatus{_step->ShowGirl && _step->ShowFullShade});
}

void WizardPopup::OnClosed() {
    SetTarget(nullptr);
    _step = nullptr;
    StaticEvent::DispatchEnqueue(GlobalEventWizardActiveStatus{false});
}

static const Camera* WhoSees(const SceneNode& node) {
    if (const auto* canvas = Canvas::Of(&node)) return canvas->Root().WorldCamera().Get();
    for (const auto* camera : Camera::AllActive())
        if (camera->Depth > 0 && camera->Sees(node.Layer())) return camera;
    return nullptr;
}

/// The screen that lies over it, or is shown in its place; null when there is none.
static Link<SceneNode> GetCover(const Link<SceneNode>& target) {
    const auto form = AppViewModel::Forms()->CurrentForm().As<Component>();
    if (!form) return nullptr;
    if (!target || !target->IsActive()) return form->Node();
    const auto *above = WhoSees(*form->Node()), *camera = WhoSees(*target);
    return above && (!camera || camera->Depth < above->Depth) ? form->Node() : nullptr;
}

void WizardPopup::EachFrameLate() {
    const auto* canvas = RectTransform::Of(Node().Get());
    if (!_step || !canvas) return;
    const auto cover = _step->ShowPointer ? GetCover(Target()) : nullptr;
    // A screen that has just opened may yet show the target.
    _covered = cover ? _covered + TimeCore::UnscaledDeltaTime() : 0;
    const auto wayOut = _covered >= CoverDelay ? cover->FindChild("Header/Close") : nullptr;
    const bool isSeen = TryPlacePointer(cover ? wayOut : Target(), *canvas);
    const bool hasHint = !_step->ShowGirl && !String::IsNullOrEmpty(_step->Text);
    Tooltip->Node()->SetActive(hasHint && !cover && (isSeen || !_step->ShowPointer));
    if (!isSeen) InternalPointer->SetLocalPosition({});
    InternalPointer->Node()->SetActive(isSeen);
    const auto& rect = InternalPointer->Rect();
    const auto at = InternalPointer->LocalPosition();
    PlaceBlockers(*canvas, isSeen ? Rect{at.x + rect.x, at.y + rect.y, rect.width, rect.height} : canvas->Rect());
    if (Tooltip->Node()->IsActive()) PlaceTooltip(*canvas);
}

bool WizardPopup::TryPlacePointer(const Link<SceneNode>& target, const RectTransform& canvas) const {
    if (!target || !target->IsActive()) return false;
    const auto* camera = WhoSees(*target);
    const auto* ours = WhoSees(*Node());
    if (!camera || !ours) return false;
    const auto toCanvas = canvas.ToLocal();
    const auto find = [&](Vector3 point) { return toCanvas.Point(ours->ScreenToWorld(camera->WorldToScreen(point))); };
    if (const auto* rectangle = RectTransform::Of(target.Get())) {
        const auto corners = rectangle->WorldCorners();
        const auto lower = find(corners[0]), upper = find(corners[2]);
        InternalPointer->SetSizeDelta({upper.x - lower.x, upper.y - lower.y});
        InternalPointer->SetLocalPosition({(lower.x + upper.x) / 2, (lower.y + upper.y) / 2, 0});
    } else {
        const auto at = find(target->Transform()->Position());
        InternalPointer->SetSizeDelta(InternalPointerDefaultSize);
        InternalPointer->SetLocalPosition({at.x, at.y, 0});
    }
    return true;
}

/// Each side begins where the one before it ends, around the hole.
void WizardPopup::PlaceBlockers(const RectTransform& canvas, const Rect& hole) const {
    if (BlockerParts.Count() != 4) return;
    const auto lower = hole.Min() - canvas.Rect().Min(), upper = hole.Max() - canvas.Rect().Max();
    const auto lowerOfUpper = hole.Max() - canvas.Rect().Min(), upperOfLower = hole.Min() - canvas.Rect().Max();
    const auto place = [this](int32_t part, Vector2 min, Vector2 max) {
        BlockerParts[part]->SetOffsetMin(min);
        BlockerParts[part]->SetOffsetMax(max);
    };
    place(0, {0, lower.y}, {upperOfLower.x, 0});
    place(1, {lower.x, lowerOfUpper.y}, {0, 0});
    place(2, {lowerOfUpper.x, 0}, {0, upper.y});
    place(3, {0, 0}, {upper.x, upperOfLower.y});
}

void WizardPopup::PlaceTooltip(const RectTransform& canvas) const {
    const auto at = InternalPointer->LocalPosition();
    const float half = InternalPointer->Node()->IsActiveSelf() ? InternalPointer->Height() / 2 : 0;
    const float margin = canvas.Height() * TooltipMargin;
    const bool isBelow = _step->TooltipAligmentTipe == 2 || (_step->TooltipAligmentTipe == 0 && at.y >= 0);
    Tooltip->SetPivot({0.5f, isBelow ? 1.0f : 0});
    Tooltip->SetLocalPosition({0, isBelow ? at.y - half - margin : at.y + half + margin, 0});
    const bool points = InternalPointer->Node()->IsActiveSelf();
    BottomTooltipPointer->Node()->SetActive(points && !isBelow);
    TopTooltipPointer->Node()->SetActive(points && isBelow);
    PlaceTooltipPointer(isBelow ? TopTooltipPointer : BottomTooltipPointer, at.x);
}

/// At the target; where the tooltip doesn't reach that far it moves along.
void WizardPopup::PlaceTooltipPointer(const Link<RectTransform>& pointer, float x) const {
    const float reach = (Tooltip->Width() - pointer->Width()) / 2;
    const float within = std::clamp(x, -reach, reach);
    pointer->SetLocalPosition({within, pointer->LocalPosition().y, 0});
    const auto tooltip = Tooltip->LocalPosition();
    Tooltip->SetLocalPosition({tooltip.x + x - within, tooltip.y, 0});
}

}
