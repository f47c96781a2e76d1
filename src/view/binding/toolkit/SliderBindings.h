#pragma once

#include "view/binding/families/NumericBindings.h"
#include "view/widgets/ProgressBars.h"

namespace vantrel {

/// Lets the player choose a number with a slider. The bounds can come from properties:
///
///     UUISliderBinding: {Path: Count, MaxPath: Available, StopPath: Affordable, UiSliderReceiver: .}
class UUISliderBinding : public PollingCustomBoundsNumericBinding {
    VANTREL_OBJECT(UUISliderBinding)
    /// If true, the slider is disabled when the player has no choice. This is the case if the maximum is 0 or 1, for
    /// example if only one unit is available.
    bool IsLockable = false;
    /// If null, the binding uses the slider of its own node.
    Link<UUICustomSlider> UiSliderReceiver;
    // The binding writes `Min` and `Max` to the properties at these paths.
    BindingPath MinValueOutPath;
    BindingPath MaxValueOutPath;

protected:
    double GetValue() override;
    void SetValue(double part) override;
    void WhenCreated() override;
    void RegisterPaths() override;
    void Bind() override;

private:
    void UpdateLock();

    bool _isLocked = false;
};

// The game doesn't use the classes below.

class UUISliderDirectionBinding : public BooleanBinding {
    VANTREL_OBJECT(UUISliderDirectionBinding)
    Link<UUICustomSlider> Slider;

protected:
    void ApplyNewValue(bool newValue) override;
};

}
