#pragma once

#include "engine/widgets/Slider.h"

namespace vantrel {

/// Shows a progress from 0 to 1.
class IProgressBar : public Interface {
public:
    virtual float Value() const = 0;
    virtual void SetValue(float value) = 0;
};

/// A slider that can stop before its end. For example, the slider goes up to 100 troops, but the player can only afford
/// 60.
class UUICustomSlider : public Implements<Slider, IProgressBar> {
    VANTREL_OBJECT(UUICustomSlider)
    /// Sets the largest value that the player can choose. 0 means no limit.
    void SetStopValue(double value) noexcept { _stopValue = static_cast<int32_t>(value); }
    float Value() const override { return Slider::Value(); }
    void SetValue(float value) override { Slider::SetValue(value); }

protected:
    void Set(float value, bool raisesEvent) override;

private:
    int32_t _stopValue = 0;
};

}
