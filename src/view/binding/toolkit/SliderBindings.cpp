#include "view/binding/toolkit/SliderBindings.h"

#include "base/Register.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

VANTREL_TYPE(UUISliderBinding, CustomBoundsNumericBinding, "Assets.Core.Views.EngineUI.Bindings.UI.UUISliderBinding",
    FIELD(Direction), FIELD(InitialValue), FIELD(IsLockable), FIELD(UiSliderReceiver), FIELD(MinValueOutPath),
    FIELD(MaxValueOutPath))
VANTREL_TYPE(UUISliderDirectionBinding, BooleanBinding,
    "Assets.Core.Views.EngineUI.Bindings.UI.UUISliderDirectionBinding",
    FIELD(Slider))

void UUISliderBinding::WhenCreated() {
    if (!UiSliderReceiver) UiSliderReceiver = Node()->Get<UUICustomSlider>();
}

void UUISliderBinding::RegisterPaths() {
    PollingCustomBoundsNumericBinding::RegisterPaths();
    RegisterNotEmptyPath(MinValueOutPath);
    RegisterNotEmptyPath(MaxValueOutPath);
}

/// Finds the properties of the slider. Also writes `Min` and `Max` to properties, so that the context knows the bounds.
void UUISliderBinding::Bind() {
    PollingCustomBoundsNumericBinding::Bind();
    const auto setProperty = [this](const BindingPath& path, double value) {
        if (!path.Empty()) PropertiesHelper::SetNumber(FindProperty(path), value);
    };
    setProperty(MinValueOutPath, Min);
    setProperty(MaxValueOutPath, Max);
}

/// Disables the slider if the player has no choice: if there is nothing (`Max` is 0) or only one thing (`Max` is 1).
/// Otherwise enables it.
void UUISliderBinding::UpdateLock() {
    if (!IsLockable || StopValue < 0) return;
    _isLocked = Max <= 0 || Max == 1;
    UiSliderReceiver->SetInteractable(!_isLocked);
}

/// Returns the position of the slider, from 0 to 1. This function is called in each frame, so it also locks the slider
/// if the player has nothing to choose.
double UUISliderBinding::GetValue() {
    if (!UiSliderReceiver) return 0;
    UpdateLock();
    // The player can't move a locked slider. It stands for the largest number, `Max`.
    if (_isLocked) return 1;
    // The slider's own value goes from `Min` to `Max`.
    const double chosenNumber = UiSliderReceiver->Value();
    return DataToSlider(chosenNumber);
}

void UUISliderBinding::SetValue(double part) {
    if (!UiSliderReceiver) return;
    // A slider can end at `Max`, but let the player choose only numbers up to `StopValue`. A `StopValue` of at most 1
    // is no such limit, so pass 0, which means no limit.
    UiSliderReceiver->SetStopValue(StopValue > 1 && Max > 0 ? StopValue : 0);
    UiSliderReceiver->SetMinValue(static_cast<float>(Min));
    UiSliderReceiver->SetMaxValue(static_cast<float>(Max));
    UiSliderReceiver->SetValue(static_cast<float>(SliderToData(part)));
}

void UUISliderDirectionBinding::ApplyNewValue(bool newValue) {
    const auto slider = Slider ? Slider : Node()->Get<UUICustomSlider>();
    if (!slider) return;
    slider->Direction = newValue ? SliderDirection::RightToLeft : SliderDirection::LeftToRight;
    slider->Refresh();
}

}
