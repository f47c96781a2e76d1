/*
 * Supports tutorial steps on the map and in scrolling lists. The step clients act in
 * `RunImplementation`: they place a marker or set the position of a list. The other two classes
 * don't depend on that call: one selects an item when its bound value changes, and the other adds
 * up scroll movements and may cancel the tutorial.
 */
#include "extras/wizard/WizardCameraClients.h"

#include <algorithm>

#include "base/Register.h"
#include "engine/input/Colliders.h"
#include "engine/layout/RectTransform.h"
#include "engine/widgets/ScrollView.h"
#include "view/binding/VirtualLayoutBinding.h"

namespace vantrel {

VANTREL_TYPE(WizardGlobalMapStepClient, WizardStepClient, FIELD(PointerTemplate), FIELD(Target))
VANTREL_TYPE(WizardScrollRectSimpleHelper, WizardStepClient, FIELD(ScrollRect), FIELD(PercentOfScroll))
VANTREL_TYPE(WizardScrollRectAdvancedHelper, WizardStepClient, FIELD(ScrollRect), FIELD(Rects))
VANTREL_TYPE(WizardVirtualLayoutScrollHelperBinding, NumericBinding, FIELD(Steps), FIELD(Layout))
VANTREL_TYPE(WizardScrollHelper, Component, FIELD(ScrollRect), FIELD(Threshold), FIELD(RunOnSteps), METHOD(OnScrolled))

void WizardGlobalMapStepClient::RunImplementation(const Action<>&) {
    // An existing marker is kept, so running the step again doesn't add a second one.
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
    // This also guarantees that the divisor below is greater than 0.
    if (bounds.height <= visibleHeight) return;
    constexpr int32_t UpperLeftCorner = 1;
    const float top = toContent.Point(rect->WorldCorners()[UpperLeftCorner]).y;
    // For `ScrollRect`, the position 0 is the lower end of the list and 1 is the upper end.
    const float position = (top - visibleHeight - bounds.y) / (bounds.height - visibleHeight);
    // Example: the content is 1000 high and starts at y = -1000, 200 of it is visible, and the
    // element's top is at -300. The position is (-300 - 200 + 1000) / 800 = 0.625. With the top at
    // -900 it would be -0.125, which becomes 0: the list stops at its end, and the element is
    // below the top of the visible part.
    ScrollRect->SetNormalizedPosition({ScrollRect->NormalizedPosition().x, std::clamp(position, 0.0f, 1.0f)});
}

void WizardVirtualLayoutScrollHelperBinding::ApplyNewValue(double value) {
    // The cast drops the fraction, so 2.7 selects item 2.
    const auto index = static_cast<int32_t>(value);
    if (Steps && Steps.Contains(index) && index >= 0 && Layout) Layout->SelectedIndex(index);
}

void WizardScrollHelper::OnScrolled(Vector2 value) {
    // Without `abs`, scrolling back and forth would cancel out. With a `Threshold` of 100, the
    // values 60 and -50 add up to 110, which is enough.
    _totalOffset += std::abs(value.y);
    if (_totalOffset <= Threshold || !IsWizardAtStep(RunOnSteps)) return;
    _totalOffset = 0;
    WizardManager::Instance()->CancelWizard();
}

}
