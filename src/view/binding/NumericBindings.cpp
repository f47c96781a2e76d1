#include "view/binding/NumericBindings.h"

#include <algorithm>
#include <cmath>

#include "base/Register.h"
#include "base/ScopedFlag.h"
#include "engine/nodes/SceneNode.h"
#include "engine/nodes/Transform.h"

namespace vantrel {

VANTREL_TYPE(NumericBinding, PropertyBinding)
VANTREL_TYPE(CustomBoundsNumericBinding, NumericBinding,
    FIELD(Min), FIELD(Max), FIELD(Steps), FIELD(StopValue), FIELD(MinPath), FIELD(StopPath), FIELD(MaxPath),
    FIELD(StepsPath))
VANTREL_TYPE(PollingCustomBoundsNumericBinding, CustomBoundsNumericBinding, FIELD(Direction), FIELD(InitialValue))
VANTREL_TYPE(MultiPositionBinding, PropertyBinding, FIELD(Values), FIELD(OutOfRangeCaseIndex))

/// Shows the new value of the property.
void NumericBinding::OnChange() {
    if (_ignoreChanges) return;
    {
        // `ApplyNewValue` can write to the property. For example, selecting a tab also stores the index of the tab.
        // Ignore this change, because the view already shows it.
        const ScopedFlag ignoring(_ignoreChanges);
        ApplyNewValue(GetNumericValue());
    }
    // This calls the subscribers of the binding. If they change the property, the view must show the change. So it is
    // no longer ignored here.
    PropertyBinding::OnChange();
}

void CustomBoundsNumericBinding::RegisterPaths() {
    NumericBinding::RegisterPaths();
    for (auto* path : {&MinPath, &StopPath, &MaxPath, &StepsPath}) RegisterNotEmptyPath(*path);
}
/// Finds the bound property and the properties that limit its value. For example, a slider ends at `_max`, the number
/// of available units. The player can move it only up to `_stop`, the number of affordable units. If a path is empty,
/// the template has set a fixed limit instead, such as `Max`.
void CustomBoundsNumericBinding::Bind() {
    NumericBinding::Bind();
    const auto follow = [this](const BindingPath& path) { return path.Empty() ? FoundProperty() : Follow(path); };
    _min = follow(MinPath);
    _stop = follow(StopPath);
    _max = follow(MaxPath);
    _steps = follow(StepsPath);
}
void CustomBoundsNumericBinding::Unbind() {
    NumericBinding::Unbind();
    _min = _stop = _max = _steps = {};
}
void CustomBoundsNumericBinding::ApplyNewValue(double value) {
    if (_max) Max = PropertiesHelper::GetNumber(_max);
    if (_stop) StopValue = PropertiesHelper::GetNumber(_stop);
    if (_min) Min = PropertiesHelper::GetNumber(_min);
    if (_steps) Steps = PropertiesHelper::GetInt(_steps);
    ApplyNewCustomBoundsValue(DataToSlider(value));
}

void CustomBoundsNumericBinding::SetCustomBoundsNumericValue(double part) {
    // Computing with fractions can turn 3 into 2.9999999. A property with whole numbers would then store 2, so round
    // the value here.
    const double value = SliderToData(part), whole = std::round(value);
    const double chosen = std::abs(value - whole) < 1e-6 ? whole : value;
    SetNumericValue(Min <= Max ? std::clamp(chosen, Min, Max) : chosen);
}

bool CustomBoundsNumericBinding::IsSamePart(double a, double b) noexcept { return std::abs(a - b) < 1e-6; }

/// Shows a value of the property. `part` is its position between the bounds, from 0 to 1.
void PollingCustomBoundsNumericBinding::ApplyNewCustomBoundsValue(double part) {
    if (!ShouldUpdateView()) return;
    SetValue(part);
    // `EachFrame` writes the view's value to the property if it differs from `_shown`. A rounding error mustn't cause
    // this, so in this case `_shown` is the rounded value. But the view can also refuse `part`. For example, a slider
    // stops at the number of affordable units. The property must get this number, so `_shown` is `part`.
    const double shown = GetValue();
    _shown = IsSamePart(shown, part) ? shown : part;
}
void PollingCustomBoundsNumericBinding::WhenStarted() {
    if (BeginWithViewValue()) _shown = GetValue();
    CustomBoundsNumericBinding::WhenStarted();
    if (InitialValue == BindingInitialValue::TakeFromView) SetCustomBoundsNumericValue(_shown);
}
void PollingCustomBoundsNumericBinding::EachFrame() {
    if (!NeedsViewTracking(Direction)) return;
    // If the view has another value, the player has changed it, so copy it to the property.
    if (const double part = GetValue(); part != _shown) SetCustomBoundsNumericValue(_shown = part);
}

void MultiPositionBinding::SetNewValue(const Vector2& position) {
    Node()->Transform()->SetLocalPosition({position.x, position.y, 0});
}

}
