#pragma once

#include "view/binding/families/NumericBindings.h"
#include "view/widgets/ProgressBars.h"

namespace vantrel {

/// Lets the player choose a number with a slider. Its bounds may come from properties as well.
///
///     UUISliderBinding: {Path: Count, MaxPath: Available, StopPath: Affordable, UiSliderReceiver: .}
class UUISliderBinding : public PollingCustomBoundsNumericBinding {
    VANTREL_OBJECT(UUISliderBinding)
    /// Can't be moved while there is nothing to choose: up to 0, or only 1.
    bool IsLockable = false;
    /// That of its own node if absent.
    Link<UUICustomSlider> UiSliderReceiver;
    // Where it tells its bounds.
    BindingPath MinValueOutPath;
    BindingPath MaxValueOutPath;

protected:
    double GetValue() override;
    void SetValue(double part) override;
    void WhenCreated() override;
    void RegisterPaths() override;
    void Bind() override;

private:
    bool _isLocked = false;
};

class UUISliderDirectionBinding : public BooleanBinding {
    VANTREL_OBJECT(UUISliderDirectionBinding)
    Link<UUICustomSlider> Slider;

protected:
    void ApplyNewValue(bool newValue) override;
};

}
