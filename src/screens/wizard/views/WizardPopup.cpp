#include "screens/wizard/views/WizardPopup.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "base/Register.h"
#include "core/StaticEvent.h"
#include "core/TimeCore.h"
#include "engine/animation/Animator.h"
#include "engine/cameras/Camera.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/RectMask.h"
#include "engine/input/Pointers.h"
#include "engine/input/TapGuard.h"
#include "engine/layout/Layout.h"
#include "engine/layout/LayoutElement.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/InputField.h"
#include "engine/widgets/Selectable.h"
#include "engine/widgets/Slider.h"
#include "engine/widgets/Text.h"
#include "screens/notifications/NotificationsContext.h"
#include "screens/wizard/views/WizardClients.h"
#include "services/text/Localized.h"
#include "view/layout/VirtualLayout.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(WizardPopupContext, PopupContextBase, FIELD(PopupState))
VANTREL_TYPE(WizardPopup, Popup,
    FIELD(InternalPointer), FIELD(InternalPointerDefaultSize), FIELD(BlockerParts), FIELD(Tooltip), FIELD(Hint),
    FIELD(WayBack), FIELD(TargetHint), FIELD(Skip), FIELD(TopTooltipPointer), FIELD(BottomTooltipPointer),
    FIELD(NextButton), FIELD(CloseButton), FIELD(Blocker), FIELD(Animator))

/// If a screen covers the element that the tutorial explains, the player must close the screen first. So after
/// `CoverDelay` seconds, the popup points at the screen's close button. After `WayBackDelay`, a text also explains this
/// for `WayBackSeconds`. The text covers the title of the screen, so the player can read the title first.
static constexpr float CoverDelay = 0.5f, WayBackDelay = 2.5f, WayBackSeconds = 4;
/// Distance between the tooltip and its target, as a fraction of the screen's height.
static constexpr float TooltipMargin = 0.03f;
/// Distance between the target and the outer edge of the frame around it.
static constexpr float FrameWidth = 8;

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

/// Returns true if the node is in a list of the open screen, and the player has scrolled its row out of view. Such rows
/// are inactive.
static bool IsScrolledAway(const Link<SceneNode>& node) {
    const auto form = AppViewModel::Forms()->CurrentForm().As<Component>();
    if (!form || !node || node->IsActive()) return false;
    const auto list = node->GetInParents<VirtualLayout>(/*alsoInactive=*/true);
    return list && list->IsActive() && list->Node()->IsBelow(form->Node());
}

const Link<SceneNode>& WizardPopup::Target() {
    const auto& [last, before] = Targets();
    const auto isValid = [](const Link<SceneNode>& target) {
        return target && (target->IsActive() || IsScrolledAway(target));
    };
    return !isValid(last) && isValid(before) ? before : last;
}

/// Prepares the popup for a step of the tutorial: its shade, buttons and text, and the assistant's figure. The pointer
/// is placed in each frame.
void WizardPopup::SetState(const Ref<Object>& state) {
    Popup::SetState(state);
    _step = state.Cast<WizardStepUIState>();
    _place = {};
    _untilSearch = 0;  // the next frame finds a new place for the tooltip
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

bool WizardPopup::TakeBackKey() const {
    if (!_step->LockUi) return false;
    // Some steps show their text and buttons only after a few seconds.
    if (CloseButton->IsActive())
        CloseButton->OnClick();
    else if (NextButton->IsActive())
        NextButton->OnClick();
    return true;
}

void WizardPopup::OnClosed() {
    SetTarget(nullptr);
    if (_isSpeaking) TapGuard::OnScreenChange(TapGuard::Change::Requested);
    _step = nullptr;
    StaticEvent::DispatchEnqueue(GlobalEventWizardActiveStatus{false});
}

static const Camera* CameraShowing(const SceneNode& node) {
    if (const auto* canvas = Canvas::Of(&node)) return canvas->Root().WorldCamera().Get();
    for (const auto* camera : Camera::AllActive())
        if (camera->Depth > 0 && camera->Sees(node.Layer())) return camera;
    return nullptr;
}

/// Returns the open screen if the player must close it to see the target. Otherwise returns null, for example if the
/// player only has to scroll a list to the target.
static Link<SceneNode> GetCover(const Link<SceneNode>& target) {
    const auto form = AppViewModel::Forms()->CurrentForm().As<Component>();
    if (!form || IsScrolledAway(target)) return nullptr;
    if (!target || !target->IsActive()) return form->Node();
    const auto *above = CameraShowing(*form->Node()), *camera = CameraShowing(*target);
    return above && (!camera || camera->Depth < above->Depth) ? form->Node() : nullptr;
}

/// Returns true if a popup covers the middle of the target to which the tutorial points. The tutorial's own popup
/// (`ignored`) and a popup that contains the target don't count.
static bool IsUnderPopup(const SceneNode& target, const Link<SceneNode>& ignored) {
    const auto* camera = CameraShowing(target);
    if (!camera) return false;
    auto middle = target.Transform()->Position();
    if (const auto* rectangle = RectTransform::Of(&target)) {
        const auto corners = rectangle->WorldCorners();
        middle = (corners[0] + corners[2]) * 0.5f;  // between two opposite corners
    }
    const auto at = camera->WorldToScreen(middle);
    const auto hit = Pointers::HitAt({at.x, at.y}, ignored).node;
    const auto popup = hit ? hit->GetInParents<Popup>() : nullptr;
    return popup && !target.IsBelow(popup->Node());
}

/// Keeps the pointer on its target in each frame, and places the blockers and the tooltip around the target. If a
/// screen covers the target, points to the close button of the screen.
void WizardPopup::EachFrameLate() {
    const auto* canvas = RectTransform::Of(Node().Get());
    if (!_step || !canvas) return;
    // The assistant begins to speak by itself, so the player's next tap may be meant for the base, not for the button.
    const bool wasSpeaking = std::exchange(_isSpeaking, NextButton->IsActive());
    if (_isSpeaking && !wasSpeaking) TapGuard::OnScreenChange(TapGuard::Change::Unasked);
    const auto coveringScreen = _step->ShowPointer ? GetCover(Target()) : nullptr;
    // A screen that has just opened may contain the next target, but not show it yet. So wait for a moment before you
    // point at the screen's close button. Until then, point at nothing.
    _coveredSeconds = coveringScreen ? _coveredSeconds + TimeCore::UnscaledDeltaTime() : 0;
    const auto closeButton = _coveredSeconds >= CoverDelay ? coveringScreen->FindChild("Header/Close") : nullptr;
    const auto& target = coveringScreen ? closeButton : Target();
    const bool isPointing = TryPlacePointer(target, *canvas) && !IsUnderPopup(*target, Node());
    ShowHint(target, static_cast<bool>(coveringScreen), isPointing);

    // The tooltip is placed relative to the pointer. Without a target, this is the middle of the screen.
    if (!isPointing) InternalPointer->SetLocalPosition({});
    InternalPointer->Node()->SetActive(isPointing);
    const auto& rect = InternalPointer->Rect();
    const auto at = InternalPointer->LocalPosition();
    // The blockers cover everything except the target. Without a target, they cover nothing.
    PlaceBlockers(*canvas, isPointing ? Rect{at.x + rect.x, at.y + rect.y, rect.width, rect.height} : canvas->Rect());
    if (!Tooltip->Node()->IsActive()) return;
    FitTooltip();
    if (coveringScreen)
        PlaceTooltipInHeader();
    else
        PlaceTooltip(*canvas);
}

/// Selects one of three texts for the tooltip. If a screen covers the target, the tooltip explains how to return to it.
/// Otherwise the tooltip shows the target's own hint, or the text of the step if the target has none. Hides the tooltip
/// if the step has a pointer (`ShowPointer`), but the target isn't visible.
void WizardPopup::ShowHint(const Link<SceneNode>& target, bool isCovered, bool isPointing) const {
    // If the assistant's figure is visible (`ShowGirl`), it speaks the text, and there is no tooltip.
    const bool hasHint = !_step->ShowGirl && !String::IsNullOrEmpty(_step->Text);
    // The player may want to stay on the other screen, so explain the way back only for some seconds.
    const bool isTimeForWayBack =
        _coveredSeconds >= WayBackDelay && _coveredSeconds < WayBackDelay + WayBackSeconds;
    const bool showsWayBack = isCovered && isPointing && isTimeForWayBack;
    const bool showsHint = !isCovered && (isPointing || !_step->ShowPointer);
    Tooltip->Node()->SetActive(hasHint && (showsWayBack || showsHint));
    const auto element = !isCovered && target ? target->Get<WizardPopupActiveElement>() : nullptr;
    const bool hasTargetHint = element && !String::IsNullOrEmpty(element->Hint);
    if (hasTargetHint) TargetHint->SetText(Localized(element->Hint));
    TargetHint->Node()->SetActive(hasTargetHint);
    Hint->SetActive(!isCovered && !hasTargetHint);
    WayBack->SetActive(isCovered);
    // The way back is explained in the header of the screen, which isn't high enough for this button.
    Skip->SetActive(_step->ShowSkipButton && !isCovered);
}

/// Returns the part of `area` that is inside `outer`. Leaves room for the frame at the edges of `outer`. If there is no
/// such part, the result has a negative width or height.
static Rect GetPartInside(const Rect& area, const Rect& outer) {
    const float left = std::max(area.x, outer.x + FrameWidth),
                right = std::min(area.Max().x, outer.Max().x - FrameWidth);
    const float bottom = std::max(area.y, outer.y + FrameWidth),
                top = std::min(area.Max().y, outer.Max().y - FrameWidth);
    return {left, bottom, right - left, top - bottom};
}

/// Moves the pointer to the target and gives it the size of the target. The frame stays inside the screen and inside
/// the lists that contain the target. Returns false if the target isn't visible. The target can have another camera
/// than this popup, so its corners are first converted to pixels of the screen.
bool WizardPopup::TryPlacePointer(const Link<SceneNode>& target, const RectTransform& canvas) const {
    if (!target || !target->IsActive()) return false;
    const auto* camera = CameraShowing(*target);
    const auto* ours = CameraShowing(*Node());
    if (!camera || !ours) return false;
    const auto toCanvas = canvas.ToLocal();
    const auto convert = [&](Vector3 point) {
        return toCanvas.Point(ours->ScreenToWorld(camera->WorldToScreen(point)));
    };
    const auto getArea = [&](const RectTransform& rectangle) {
        const auto corners = rectangle.WorldCorners();
        const auto lower = convert(corners[0]), upper = convert(corners[2]);
        return Rect{lower.x, lower.y, upper.x - lower.x, upper.y - lower.y};
    };
    Rect area;
    if (const auto* rectangle = RectTransform::Of(target.Get())) {
        area = getArea(*rectangle);
    } else {
        const auto at = convert(target->Transform()->Position());
        const auto size = InternalPointerDefaultSize;
        area = {at.x - size.x / 2, at.y - size.y / 2, size.x, size.y};
    }
    const auto nearestMask = target->GetInParents<RectMask>();
    for (const auto* mask = nearestMask.Get(); mask; mask = mask->OuterMask())
        area = GetPartInside(area, getArea(*mask->Rectangle()));
    const bool isScrolledAway = area.width <= 0 || area.height <= 0;
    if (isScrolledAway) return false;
    // If the target is outside of the screen, don't move the frame to something else at the edge.
    if (canvas.Rect().Contains(area.Center())) area = GetPartInside(area, canvas.Rect());
    InternalPointer->SetSizeDelta(area.Size());
    InternalPointer->SetLocalPosition({area.Center().x, area.Center().y, 0});
    return true;
}

/// Covers the screen outside `hole`, which is the area of the target. Depending on the step, this blocks taps there or
/// darkens the screen. Uses four rectangles (Left, Top, Right, Bottom) without gaps and overlaps:
///
///     LTT
///     L R
///     BBR
void WizardPopup::PlaceBlockers(const RectTransform& canvas, const Rect& hole) const {
    if (BlockerParts.Count() != 4) return;
    const auto canvasMin = canvas.Rect().Min(), canvasMax = canvas.Rect().Max();
    // The offsets of the rectangles are relative to the corners of the canvas. For example, `holeMinFromMax` is the
    // hole's lower left corner relative to the upper right corner of the canvas.
    const auto holeMinFromMin = hole.Min() - canvasMin, holeMaxFromMin = hole.Max() - canvasMin;
    const auto holeMinFromMax = hole.Min() - canvasMax, holeMaxFromMax = hole.Max() - canvasMax;
    enum Part { Left, Top, Right, Bottom };
    const auto place = [this](Part part, Vector2 min, Vector2 max) {
        BlockerParts[part]->SetOffsetMin(min);
        BlockerParts[part]->SetOffsetMax(max);
    };
    place(Left, {0, holeMinFromMin.y}, {holeMinFromMax.x, 0});
    place(Top, {holeMinFromMin.x, holeMaxFromMin.y}, {0, 0});
    place(Right, {holeMaxFromMin.x, 0}, {0, holeMaxFromMax.y});
    place(Bottom, {0, 0}, {holeMaxFromMax.x, holeMinFromMax.y});
}

namespace {
enum class ContentKind {
    Text,
    Button,
    Input,  // a slider or a text field
    Picture
};
struct Content {
    Link<SceneNode> node;
    Rect area;
    ContentKind kind;
};
}

/// Returns true if the canvas belongs to a screen that is drawn below the popup. Returns false for the canvases inside
/// the 3D scene.
static bool IsBelowPopup(const Canvas& root, const Camera& popupCamera) {
    const auto* camera = root.WorldCamera().Get();
    return root.Mode() == CanvasMode::ScreenCamera && camera && camera->Depth < popupCamera.Depth;
}

/// Returns two opposite corners of a button, or of the letters of a text, in the coordinates of the world. The
/// rectangle of a text is often much wider than its letters.
static std::pair<Vector3, Vector3> VisibleCorners(const Graphic& graphic, bool isText) {
    const auto& vertices = graphic.Mesh().Vertices;
    if (!isText || vertices.empty()) {
        const auto corners = graphic.Rectangle().WorldCorners();
        return {corners[0], corners[2]};
    }
    Vector3 lower = vertices[0].position, upper = lower;
    for (const auto& vertex : vertices) {
        const auto& at = vertex.position;
        lower = {std::min(lower.x, at.x), std::min(lower.y, at.y), 0};
        upper = {std::max(upper.x, at.x), std::max(upper.y, at.y), 0};
    }
    const auto toWorld = graphic.Node()->Transform()->ToWorld();
    return {toWorld.Point(lower), toWorld.Point(upper)};
}

/// Returns what the graphic shows to the player. Returns null for empty texts, backgrounds and frames.
static std::optional<ContentKind> GetKind(const Graphic& graphic) {
    if (const auto* text = dynamic_cast<const Text*>(&graphic))
        return String::IsNullOrEmpty(text->GetText()) ? std::nullopt : std::optional(ContentKind::Text);
    if (graphic.Node()->GetInParents<HandleWidget>() || graphic.Node()->Get<InputField>()) return ContentKind::Input;
    if (graphic.Node()->Get<Selectable>()) return ContentKind::Button;
    const auto* image = dynamic_cast<const Image*>(&graphic);
    const bool isPicture = image && image->ShownSprite() && image->Type() == ImageType::Simple;
    return isPicture ? std::optional(ContentKind::Picture) : std::nullopt;
}

/// Returns the visible texts, buttons and pictures below the popup, in the coordinates of `canvas`.
static std::vector<Content> FindContent(const SceneNode& popup, const RectTransform& canvas) {
    std::vector<Content> content;
    std::vector<Canvas::VisibleGraphic> shown;
    const auto* ours = CameraShowing(popup);
    const auto toCanvas = canvas.ToLocal();
    for (const auto* root : Canvas::AllRoots()) {
        if (!ours || !IsBelowPopup(*root, *ours)) continue;
        const auto& camera = *root->WorldCamera();
        root->CollectGraphics(shown);
        for (const auto& each : shown) {
            const auto kind = GetKind(*each.graphic);
            if (!kind) continue;
            const auto corners = VisibleCorners(*each.graphic, kind == ContentKind::Text);
            const auto convert = [&](Vector3 point) {
                return toCanvas.Point(ours->ScreenToWorld(camera.WorldToScreen(point)));
            };
            const auto lower = convert(corners.first), upper = convert(corners.second);
            const Rect area{lower.x, lower.y, upper.x - lower.x, upper.y - lower.y};
            const bool isBackground = kind == ContentKind::Picture && area.width > canvas.Width() / 2;
            if (!isBackground) content.push_back({each.graphic->Node(), area, *kind});
        }
    }
    return content;
}

/// Makes the tooltip as narrow as its text allows, so that it covers little of the screen.
void WizardPopup::FitTooltip() const {
    static constexpr float SkipButtonWidth = 300, MinTextWidth = 140, MaxTextWidth = 640, Padding = 60;
    const float minTextWidth = _step->ShowSkipButton ? SkipButtonWidth : MinTextWidth;
    for (const auto& node : {Hint, WayBack, TargetHint->Node()}) {
        if (!node->IsActive()) continue;
        const float textWidth = node->Get<Text>()->SizeOn(0).preferred;  // 0 is the horizontal axis
        const float width = std::clamp(std::ceil(textWidth), minTextWidth, MaxTextWidth);
        node->Get<LayoutElement>()->SetPreferredSize(0, width);
        Tooltip->SetSizeDelta({width + Padding, Tooltip->SizeDelta().y});
    }
}

/// Returns how much it would disturb the player if the tooltip's box or arrow hid the texts, buttons and pictures in
/// the area `part`. The tooltip is placed where this cost is low. Texts, sliders and text fields cost the same even if
/// only a piece is hidden, because the player can't use the rest. Buttons and pictures cost less if only a piece of
/// them is hidden.
static float GetCostOfHiding(const std::vector<Content>& content, const Rect& part) {
    static constexpr float CostOfHidingText = 200, CostOfHidingOther = 400;
    float cost = 0;
    for (const auto& [node, area, kind] : content) {
        const float hiddenWidth = std::min(part.x + part.width, area.x + area.width) - std::max(part.x, area.x);
        const float hiddenHeight = std::min(part.y + part.height, area.y + area.height) - std::max(part.y, area.y);
        if (hiddenWidth <= 0 || hiddenHeight <= 0) continue;
        const float hiddenPart =
            kind == ContentKind::Input ? 1 : hiddenWidth * hiddenHeight / (area.width * area.height);
        cost += kind == ContentKind::Text ? CostOfHidingText : CostOfHidingOther * hiddenPart;
    }
    return cost;
}

/// Returns true if there is a button between the target and the tooltip, where the arrow of the tooltip could point at
/// it. `gap` is as wide as the arrow and reaches from the tooltip to the target.
static bool HasButtonInGap(const std::vector<Content>& content, const Rect& gap, const Link<SceneNode>& popup) {
    return std::ranges::any_of(content, [&](const Content& each) {
        const float middle = each.area.y + each.area.height / 2;
        const bool isAtArrow = each.area.x <= gap.x + gap.width && gap.x <= each.area.x + each.area.width;
        const bool isInGap = gap.y < middle && middle < gap.y + gap.height;
        return each.kind == ContentKind::Button && isAtArrow && isInGap && !IsUnderPopup(*each.node, popup);
    });
}

/// Returns true if the tooltip may be on this side of the target. Most steps of tutorials allow both sides.
static bool IsSideAllowed(const WizardStepUIState& step, bool isBelow) {
    constexpr int32_t AnySide = 0, Below = 2;
    const int32_t side = step.TooltipAlignmentType;
    return side == AnySide || isBelow == (side == Below);
}

/// Tries many places for the tooltip above and below the target, and selects the one with the lowest cost. A place
/// costs more if it is far from the target, or if the tooltip hides texts, buttons and pictures there. The tooltip can
/// also be further left or right if its arrow still reaches the target.
void WizardPopup::FindTooltipPlace(const RectTransform& canvas) {
    static constexpr float Step = 20, Edge = 20, FromMiddle = 0.18f, CostOfShift = 0.1f, CostOfMoving = 5;
    const auto content = FindContent(*Node(), canvas);
    const auto at = InternalPointer->LocalPosition();
    const float halfTarget = InternalPointer->Node()->IsActiveSelf() ? InternalPointer->Height() / 2 : 0;
    const float arrowSize = halfTarget > 0 ? BottomTooltipPointer->Width() : 0;
    const float width = Tooltip->Width(), height = Tooltip->Height();
    const float reachX = (canvas.Width() - width) / 2 - Edge, reachY = canvas.Height() / 2 - Edge;
    const float usualMiddle = TooltipMiddle(at.x, 0);
    const auto current = _place;
    float lowestCost = INFINITY;
    const auto tryPlace = [&](bool isBelow, float distance, float bottom, float middle) {
        const float arrowX = ArrowPosition(at.x, middle);
        const float gapBottom = isBelow ? bottom + height : bottom - distance;
        const Rect tooltip{middle - width / 2, bottom, width, height};
        float cost = distance + CostOfShift * std::abs(middle - usualMiddle);
        // Keep the current place if the others are hardly better. Otherwise the tooltip could jump each time a
        // countdown beside it changes its width.
        const bool isCurrent =
            isBelow == current.isBelow && distance == current.distance && middle == current.middle;
        if (!isCurrent) cost += CostOfMoving;
        if (cost < lowestCost) cost += GetCostOfHiding(content, tooltip);
        if (cost >= lowestCost) return;
        // Usually the arrow touches the tooltip. But if there is a button between the tooltip and the target, the arrow
        // would seem to point at this button. So place the arrow next to the target (`isApart`).
        const bool isApart =
            halfTarget > 0 && HasButtonInGap(content, {arrowX - arrowSize / 2, gapBottom, arrowSize, distance}, Node());
        const bool isArrowAtGapBottom = isBelow != isApart;
        const float arrowBottom = isArrowAtGapBottom ? gapBottom : gapBottom + distance - arrowSize;
        cost += GetCostOfHiding(content, {arrowX - arrowSize / 2, arrowBottom, arrowSize, arrowSize});
        if (cost >= lowestCost) return;
        lowestCost = cost;
        _place = {isBelow, distance, middle, isApart};
    };
    // Without a target, the tooltip stays away from the middle of the screen, because the player looks there.
    for (float distance = canvas.Height() * (halfTarget > 0 ? TooltipMargin : FromMiddle); distance < canvas.Height();
         distance += Step) {
        // If both sides are equally good, the side towards the middle of the screen wins, so begin with it.
        for (const bool isBelow : {at.y >= 0, at.y < 0}) {
            if (!IsSideAllowed(*_step, isBelow)) continue;
            const float bottom = isBelow ? at.y - halfTarget - distance - height : at.y + halfTarget + distance;
            const bool fitsOnScreen = bottom >= -reachY && bottom + height <= reachY;
            if (!fitsOnScreen) continue;
            tryPlace(isBelow, distance, bottom, usualMiddle);
            for (float middle = -reachX; middle <= reachX; middle += Step)
                if (TooltipMiddle(at.x, middle) == middle) tryPlace(isBelow, distance, bottom, middle);
        }
    }
}

/// Places the tooltip near the pointer, with an arrow that points to it. Looks for a better place five times per
/// second, because the screen below can change.
void WizardPopup::PlaceTooltip(const RectTransform& canvas) {
    static constexpr float SearchSeconds = 0.2f;
    _untilSearch -= TimeCore::UnscaledDeltaTime();
    if (_untilSearch <= 0) {
        _untilSearch = SearchSeconds;
        FindTooltipPlace(canvas);
    }
    const auto at = InternalPointer->LocalPosition();
    const bool hasTarget = InternalPointer->Node()->IsActiveSelf();
    const float distance = (hasTarget ? InternalPointer->Height() / 2 : 0) + _place.distance;
    Tooltip->SetPivot({0.5f, _place.isBelow ? 1.0f : 0});
    Tooltip->SetLocalPosition({0, _place.isBelow ? at.y - distance : at.y + distance, 0});
    BottomTooltipPointer->Node()->SetActive(hasTarget && !_place.isBelow);
    TopTooltipPointer->Node()->SetActive(hasTarget && _place.isBelow);
    PlaceTooltipPointer(_place.isBelow ? TopTooltipPointer : BottomTooltipPointer, at.x);
}

/// Places the tooltip over the screen's title, because it would hide the screen's content below the title. The tooltip
/// points at the close button from the left. Between them, there is room for the screen's question mark.
void WizardPopup::PlaceTooltipInHeader() const {
    const auto closeButton = InternalPointer->LocalPosition();
    Tooltip->SetPivot({1, 0.5f});
    Tooltip->SetLocalPosition({closeButton.x - 1.5f * InternalPointer->Width(), closeButton.y, 0});
    BottomTooltipPointer->Node()->SetActive(false);
    TopTooltipPointer->Node()->SetActive(false);
}

/// Returns how far the tooltip's arrow can be from the middle of the tooltip without touching its round corners.
float WizardPopup::ArrowReach() const {
    static constexpr float Corner = 24;
    return (Tooltip->Width() - TopTooltipPointer->Width()) / 2 - Corner;
}

/// Returns the horizontal centre of the tooltip. This is `wanted`, or the nearest position from which the tooltip's
/// arrow can reach the target. `target` is the target's horizontal centre.
float WizardPopup::TooltipMiddle(float target, float wanted) const {
    const float targetWidth = InternalPointer->Node()->IsActiveSelf() ? InternalPointer->Width() : 0;
    const float reach = ArrowReach() + std::max(targetWidth - TopTooltipPointer->Width(), 0.0f) / 2;
    return std::clamp(wanted, target - reach, target + reach);
}

/// Returns the horizontal position of the tooltip's arrow. The arrow is as near to the centre of the target as
/// possible, but can't leave the tooltip. `target` and `middle` are the horizontal centres of the target and the
/// tooltip.
float WizardPopup::ArrowPosition(float target, float middle) const {
    return std::clamp(target, middle - ArrowReach(), middle + ArrowReach());
}

/// Moves the tooltip left or right to its place, and lets its arrow point at the target. `target` is the horizontal
/// centre of the target. Usually the arrow touches the tooltip. If there is a button between the tooltip and the target
/// (`isApart`), the arrow is next to the target instead.
void WizardPopup::PlaceTooltipPointer(const Link<RectTransform>& pointer, float target) const {
    const float middle = TooltipMiddle(target, _place.middle);
    const float gap = _place.isApart ? std::max(_place.distance - FrameWidth - pointer->Height(), 0.0f) : 0;
    pointer->SetLocalPosition({ArrowPosition(target, middle) - middle, _place.isBelow ? gap : -gap, 0});
    const auto tooltip = Tooltip->LocalPosition();
    Tooltip->SetLocalPosition({tooltip.x + middle, tooltip.y, 0});
}

}
