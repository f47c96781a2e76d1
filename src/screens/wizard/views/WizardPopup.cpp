#include "screens/wizard/views/WizardPopup.h"

#include <algorithm>
#include <cmath>

#include "base/Register.h"
#include "core/StaticEvent.h"
#include "core/TimeCore.h"
#include "engine/animation/Animator.h"
#include "engine/cameras/Camera.h"
#include "engine/graphics/Canvas.h"
#include "engine/input/Pointers.h"
#include "engine/layout/Layout.h"
#include "engine/layout/LayoutElement.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Selectable.h"
#include "engine/widgets/Text.h"
#include "screens/notifications/NotificationsContext.h"
#include "screens/wizard/views/WizardClients.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(WizardPopupContext, PopupContextBase, "Assets.Mobile.ViewModel.Base.Popups.WizardPopupContextStub",
    FIELD(PopupState))
VANTREL_TYPE(WizardPopup, Popup, "Assets.Mobile.Views.Base.Popups.WizardPopup",
    FIELD(InternalPointer), FIELD(InternalPointerDefaultSize), FIELD(BlockerParts), FIELD(Tooltip), FIELD(Hint),
    FIELD(WayBack), FIELD(TargetHint), FIELD(TopTooltipPointer), FIELD(BottomTooltipPointer), FIELD(NextButton),
    FIELD(CloseButton), FIELD(Blocker), FIELD(Animator))

/// Seconds. The frame around the close button remains after the hint has disappeared.
static constexpr float CoverDelay = 0.5f, WayBackSeconds = 4;
/// Distance between the tooltip and its target, as a fraction of the screen's height.
static constexpr float TooltipMargin = 0.03f;

static auto& Targets() {
    struct Targets {
        Link<SceneNode> last, before;
    };
    static auto& targets = *new Targets();
    return targets;
}

void WizardPopup::SetTarget(const Link<SceneNode>& target) {
    auto& targets = Targets();
    if (target != targets.last) targets = {target, target ? targets.last : nullptr};
}

const Link<SceneNode>& WizardPopup::Target() {
    const auto& [last, before] = Targets();
    return before && before->IsActive() && !(last && last->IsActive()) ? before : last;
}

/// Shows a step of the tutorial: its text, shade, pointer and buttons.
void WizardPopup::SetState(const Ref<Object>& state) {
    Popup::SetState(state);
    _step = state.Cast<WizardStepUIState>();
    _untilSearch = 0;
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

/// Handles the back key like the popup's own button. Returns false if the step leaves the screen usable.
bool WizardPopup::TakeBackKey() const {
    if (!_step->LockUi) return false;
    if (_step->ShowCloseButton)
        CloseButton->OnClick();
    else if (_step->ShowNextButton)
        NextButton->OnClick();
    return true;
}

void WizardPopup::OnClosed() {
    SetTarget(nullptr);
    _step = nullptr;
    StaticEvent::DispatchEnqueue(GlobalEventWizardActiveStatus{false});
}

static const Camera* CameraShowing(const SceneNode& node) {
    if (const auto* canvas = Canvas::Of(&node)) return canvas->Root().WorldCamera().Get();
    for (const auto* camera : Camera::AllActive())
        if (camera->Depth > 0 && camera->Sees(node.Layer())) return camera;
    return nullptr;
}

/// Returns the open screen if it covers the target or replaces it. Otherwise returns null.
static Link<SceneNode> GetCover(const Link<SceneNode>& target) {
    const auto form = AppViewModel::Forms()->CurrentForm().As<Component>();
    if (!form) return nullptr;
    if (!target || !target->IsActive()) return form->Node();
    const auto *above = CameraShowing(*form->Node()), *camera = CameraShowing(*target);
    return above && (!camera || camera->Depth < above->Depth) ? form->Node() : nullptr;
}

/// Returns true if another popup covers the target to which the tutorial points.
static bool IsUnderPopup(const SceneNode& target, const Link<SceneNode>& without) {
    const auto* camera = CameraShowing(target);
    if (!camera) return false;
    auto middle = target.Transform()->Position();
    if (const auto* rectangle = RectTransform::Of(&target)) {
        const auto corners = rectangle->WorldCorners();
        middle = (corners[0] + corners[2]) * 0.5f;
    }
    const auto at = camera->WorldToScreen(middle);
    const auto hit = Pointers::HitAt({at.x, at.y}, without).node;
    const auto popup = hit ? hit->GetInParents<Popup>() : nullptr;
    return popup && !target.IsBelow(popup->Node());
}

/// Keeps the pointer on its target in each frame. If a screen covers the target, points to its close button.
void WizardPopup::EachFrameLate() {
    const auto* canvas = RectTransform::Of(Node().Get());
    if (!_step || !canvas) return;
    const auto cover = _step->ShowPointer ? GetCover(Target()) : nullptr;
    // Wait a moment, because a screen that has just opened may still show the target.
    _covered = cover ? _covered + TimeCore::UnscaledDeltaTime() : 0;
    const auto wayOut = _covered >= CoverDelay ? cover->FindChild("Header/Close") : nullptr;
    const auto& target = cover ? wayOut : Target();
    const bool isSeen = TryPlacePointer(target, *canvas) && !IsUnderPopup(*target, Node());
    const bool hasHint = !_step->ShowGirl && !String::IsNullOrEmpty(_step->Text);
    Tooltip->Node()->SetActive(hasHint && (cover ? isSeen && _covered < CoverDelay + WayBackSeconds
                                                 : isSeen || !_step->ShowPointer));
    const auto element = !cover && target ? target->Get<WizardPopupActiveElement>() : nullptr;
    const bool hasTargetHint = element && !String::IsNullOrEmpty(element->Hint);
    if (hasTargetHint) TargetHint->SetText(Localized(element->Hint));
    TargetHint->Node()->SetActive(hasTargetHint);
    Hint->SetActive(!cover && !hasTargetHint);
    WayBack->SetActive(static_cast<bool>(cover));
    if (!isSeen) InternalPointer->SetLocalPosition({});
    InternalPointer->Node()->SetActive(isSeen);
    const auto& rect = InternalPointer->Rect();
    const auto at = InternalPointer->LocalPosition();
    PlaceBlockers(*canvas, isSeen ? Rect{at.x + rect.x, at.y + rect.y, rect.width, rect.height} : canvas->Rect());
    if (!Tooltip->Node()->IsActive()) return;
    FitTooltip();
    if (cover)
        PlaceTooltipInHeader();
    else
        PlaceTooltip(*canvas);
}

/// Moves the pointer to the target. Returns false if the target isn't visible.
bool WizardPopup::TryPlacePointer(const Link<SceneNode>& target, const RectTransform& canvas) const {
    if (!target || !target->IsActive()) return false;
    const auto* camera = CameraShowing(*target);
    const auto* ours = CameraShowing(*Node());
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

/// Places four rectangles around the hole, without gaps and overlaps.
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

namespace {
struct Content {
    Link<SceneNode> node;
    Rect place;
    bool isTapped;
};
}
/// Returns the visible texts and buttons below the popup, in the coordinates of `canvas`.
static std::vector<Content> FindContent(const SceneNode& popup, const RectTransform& canvas) {
    std::vector<Content> content;
    std::vector<Canvas::VisibleGraphic> shown;
    const auto* ours = CameraShowing(popup);
    const auto toCanvas = canvas.ToLocal();
    for (const auto* root : Canvas::AllRoots()) {
        const auto* camera = root->WorldCamera().Get();
        if (root->Mode() != CanvasMode::ScreenCamera || !camera || !ours || camera->Depth >= ours->Depth) continue;
        root->CollectGraphics(shown);
        for (const auto& each : shown) {
            const auto* text = dynamic_cast<const Text*>(each.graphic);
            const auto& node = each.graphic->Node();
            if (text ? String::IsNullOrEmpty(text->GetText()) : !node->Get<Selectable>()) continue;
            const auto corners = RectTransform::Of(node.Get())->WorldCorners();
            const auto find = [&](int32_t corner) {
                return toCanvas.Point(ours->ScreenToWorld(camera->WorldToScreen(corners[corner])));
            };
            const auto lower = find(0), upper = find(2);
            content.push_back({node, {lower.x, lower.y, upper.x - lower.x, upper.y - lower.y}, !text});
        }
    }
    return content;
}

/// Makes the tooltip as narrow as its text allows, so that it covers little of the screen.
void WizardPopup::FitTooltip() const {
    static constexpr float MinTextWidth = 300, MaxTextWidth = 640, Padding = 60;
    for (const auto& node : {Hint, WayBack, TargetHint->Node()}) {
        if (!node->IsActive()) continue;
        const float textWidth = node->Get<Text>()->SizeOn(0).preferred;
        const float width = std::clamp(std::ceil(textWidth), MinTextWidth, MaxTextWidth);
        node->Get<LayoutElement>()->SetPreferredSize(0, width);
        Tooltip->SetSizeDelta({width + Padding, Tooltip->SizeDelta().y});
    }
}

/// Finds a place for the tooltip that is near the target and covers as little as possible. Covering a part of a text is
/// acceptable, but covering buttons or sliders is expensive.
void WizardPopup::FindTooltipPlace(const RectTransform& canvas) {
    static constexpr float Step = 40, Edge = 20, CostOfDistance = 1, CostOfCutting = 30, CostOfHiding = 400,
                           FromMiddle = 0.18f;
    const auto content = FindContent(*Node(), canvas);
    const auto at = InternalPointer->LocalPosition();
    const float half = InternalPointer->Node()->IsActiveSelf() ? InternalPointer->Height() / 2 : 0;
    const float tail = half > 0 ? BottomTooltipPointer->Height() : 0;
    const float width = Tooltip->Width(), height = Tooltip->Height(), reach = canvas.Height() / 2 - Edge;
    const float left = TooltipMiddle(at.x) - width / 2;
    float least = INFINITY;
    // Without a target, the tooltip stays away from the middle of the screen, because the player looks there.
    for (float distance = canvas.Height() * (half > 0 ? TooltipMargin : FromMiddle); distance < canvas.Height();
         distance += Step) {
        for (const bool isBelow : {at.y >= 0, at.y < 0}) {
            if (_step->TooltipAligmentTipe != 0 && isBelow != (_step->TooltipAligmentTipe == 2)) continue;
            const float bottom = isBelow ? at.y - half - distance - height : at.y + half + distance;
            if (bottom < -reach || bottom + height > reach) continue;
            const float low = isBelow ? bottom : bottom - tail,
                        high = isBelow ? bottom + height + tail : bottom + height;
            float cost = distance * CostOfDistance;
            for (const auto& [node, each, isTapped] : content) {
                const float across = std::min(left + width, each.x + each.width) - std::max(left, each.x);
                const float up = std::min(high, each.y + each.height) - std::max(low, each.y);
                if (across <= 0 || up <= 0) continue;
                cost += up + CostOfCutting;
                if (isTapped) cost += CostOfHiding * across * up / (each.width * each.height);
            }
            if (cost >= least) continue;
            least = cost;
            _place = {isBelow, distance};
        }
    }
    const float edge = _place.isBelow ? at.y - half - _place.distance : at.y + half;
    _place.isApart = std::ranges::any_of(content, [&](const Content& each) {
        const float middle = each.place.y + each.place.height / 2;
        return each.isTapped && each.place.x <= at.x && at.x <= each.place.x + each.place.width && edge < middle &&
               middle < edge + _place.distance && !IsUnderPopup(*each.node, Node());
    });
}

/// Places the text near the pointer.
void WizardPopup::PlaceTooltip(const RectTransform& canvas) {
    static constexpr float SearchSeconds = 0.2f;
    _untilSearch -= TimeCore::UnscaledDeltaTime();
    if (_untilSearch <= 0) {
        _untilSearch = SearchSeconds;
        FindTooltipPlace(canvas);
    }
    const auto at = InternalPointer->LocalPosition();
    const bool points = InternalPointer->Node()->IsActiveSelf();
    const float distance = (points ? InternalPointer->Height() / 2 : 0) + _place.distance;
    Tooltip->SetPivot({0.5f, _place.isBelow ? 1.0f : 0});
    Tooltip->SetLocalPosition({0, _place.isBelow ? at.y - distance : at.y + distance, 0});
    BottomTooltipPointer->Node()->SetActive(points && !_place.isBelow);
    TopTooltipPointer->Node()->SetActive(points && _place.isBelow);
    PlaceTooltipPointer(_place.isBelow ? TopTooltipPointer : BottomTooltipPointer, at.x);
}

/// Places the tooltip over the screen's title, to the left of the close button. Below the title it would hide the
/// screen that the player has just opened. Leaves room for a question mark between them.
void WizardPopup::PlaceTooltipInHeader() const {
    const auto wayOut = InternalPointer->LocalPosition();
    Tooltip->SetPivot({1, 0.5f});
    Tooltip->SetLocalPosition({wayOut.x - 1.5f * InternalPointer->Width(), wayOut.y, 0});
    BottomTooltipPointer->Node()->SetActive(false);
    TopTooltipPointer->Node()->SetActive(false);
}

/// Returns the horizontal centre of the tooltip. It is the middle of the screen if the tooltip's arrow can reach `x`
/// from there. Otherwise the tooltip moves towards `x`.
float WizardPopup::TooltipMiddle(float x) const {
    const float reach = (Tooltip->Width() - TopTooltipPointer->Width()) / 2;
    return x - std::clamp(x, -reach, reach);
}

/// Places the tooltip's arrow at the horizontal position `x`. Usually the arrow touches the tooltip. If there is a
/// button between the tooltip and the target, the arrow would seem to point at that button. In this case, the arrow is
/// moved next to the target, and a line connects it with the tooltip.
void WizardPopup::PlaceTooltipPointer(const Link<RectTransform>& pointer, float x) const {
    static constexpr float Frame = 8;
    const float middle = TooltipMiddle(x);
    const float away = _place.isApart ? std::max(_place.distance - Frame - pointer->Height(), 0.0f) : 0;
    pointer->SetLocalPosition({x - middle, _place.isBelow ? away : -away, 0});
    if (auto* line = RectTransform::Of(pointer->Node()->FindChild("Line").Get()))
        line->SetSizeDelta({line->SizeDelta().x, away});
    const auto tooltip = Tooltip->LocalPosition();
    Tooltip->SetLocalPosition({tooltip.x + middle, tooltip.y, 0});
}

}
