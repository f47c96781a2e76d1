#include "screens/wizard/views/WizardCameraClients.h"

#include <algorithm>

#include "base/Register.h"
#include "engine/input/Colliders.h"
#include "engine/layout/RectTransform.h"
#include "engine/widgets/ScrollView.h"
#include "screens/scene/sectorview/SectorBuildingView.h"
#include "screens/scene/sectorview/SectorView.h"
#include "screens/wizard/views/WizardPopup.h"
#include "view/binding/families/VirtualLayoutBinding.h"

namespace vantrel {

VANTREL_WIZARD_CLIENT(WizardStepSectorMoveClient, WizardStepClient,
    FIELD(SectorView), FIELD(Targets), FIELD(TargetObject), FIELD(TweenZoom), FIELD(TargetZoomValue), FIELD(SkipFrames))
VANTREL_WIZARD_CLIENT(WizardGlobalMapStepClient, WizardStepClient, FIELD(PointerTemplate), FIELD(Target))
VANTREL_WIZARD_CLIENT(WizardScrollRectSimpleHelper, WizardStepClient, FIELD(ScrollRect), FIELD(PercentOfScroll))
VANTREL_WIZARD_CLIENT(WizardScrollRectAdvancedHelper, WizardStepClient, FIELD(ScrollRect), FIELD(Rects))
VANTREL_WIZARD_CLIENT(WizardVirtualLayoutScrollHelperBinding, NumericBinding, FIELD(Steps), FIELD(Layout))
VANTREL_WIZARD_CLIENT(WizardScrollHelper, Component, FIELD(ScrollRect), FIELD(Threshold), FIELD(RunOnSteps),
                      METHOD(OnScrolled))

void WizardStepSectorMoveClient::RunImplementation(const Action<>& done) { StartRoutine(MoveLater(done)); }

Link<UUISectorBuildingView> WizardStepSectorMoveClient::FindView() const {
    if (!Targets) return nullptr;
    return Targets.FirstOrDefault(
        [&](const auto& view) { return view && (Targets.Count() == 1 || !view->Building()); });
}

/// Waits for `SkipFrames` frames. Then moves the camera to a building slot, or to `TargetObject` if there is no
/// suitable slot. When the camera has arrived, the assistant points at the target.
Routine WizardStepSectorMoveClient::MoveLater(Action<> done) {
    for (int32_t i = 0; i < SkipFrames; ++i) co_yield nullptr;
    const auto view = FindView();
    const auto target = view ? view->Node() : TargetObject;
    if (!SectorView || !target) co_return;
    const Action<> arrived = [this, done, target] {
        done();
        // Some steps only show a place and end here. Others wait for the player to tap the target, so point at it.
        if (ActiveStepIndex() >= 0) WizardPopup::SetTarget(target);
    };
    if (view)
        SectorView->InitMovingToTarget(view, arrived, /*needPointer=*/false, TweenZoom, TargetZoomValue);
    else
        SectorView->SectorCamera->MoveCameraWithTweener(target->Transform()->Position(), arrived, TweenZoom,
                                                        TargetZoomValue);
}

void WizardGlobalMapStepClient::RunImplementation(const Action<>&) {
    if (_pointerInstance || !Target || !PointerTemplate) return;
    _pointerInstance = PointerTemplate->Clone(Target->Node());
    _pointerInstance->Transform()->SetLocalPosition(Target->Center);
}

void WizardGlobalMapStepClient::HandleWrongStep() {
    if (_pointerInstance) _pointerInstance->DestroyNow();
}

void WizardScrollRectSimpleHelper::RunImplementation(const Action<>&) {
    if (ScrollRect) ScrollRect->SetNormalizedPosition({ScrollRect->NormalizedPosition().x, PercentOfScroll});
}

/// Scrolls a list until the element that the tutorial explains is at the top of the visible part. Does nothing if the
/// whole list is visible.
void WizardScrollRectAdvancedHelper::RunImplementation(const Action<>&) {
    const auto rect = Rects && ActiveStepIndex() < Rects.Count() ? Rects[ActiveStepIndex()] : nullptr;
    if (!ScrollRect || !rect) return;
    const auto& content = *ScrollRect->Content;
    const auto toContent = content.ToLocal();
    const auto& bounds = content.Rect();
    const float visibleHeight = ScrollRect->SeenOf(content).height;
    if (bounds.height <= visibleHeight) return;
    constexpr int32_t UpperLeftCorner = 1;
    const float top = toContent.Point(rect->WorldCorners()[UpperLeftCorner]).y;
    // For `ScrollRect`, the position 0 is the lower end of the list and 1 is the upper end.
    const float position = (top - visibleHeight - bounds.y) / (bounds.height - visibleHeight);
    ScrollRect->SetNormalizedPosition({ScrollRect->NormalizedPosition().x, std::clamp(position, 0.0f, 1.0f)});
}

void WizardVirtualLayoutScrollHelperBinding::ApplyNewValue(double value) {
    const auto index = static_cast<int32_t>(value);
    if (Steps && Steps.Contains(index) && index >= 0 && Layout) Layout->SelectedIndex(index);
}

void WizardScrollHelper::OnScrolled(Vector2 value) {
    _totalOffset += std::abs(value.y);
    if (_totalOffset <= Threshold || !IsWizardAtStep(RunOnSteps)) return;
    _totalOffset = 0;
    WizardManager::Instance()->CancelWizard();
}

}
