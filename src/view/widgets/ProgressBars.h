#pragma once

#include "engine/math/Color.h"
#include "engine/math/Vector2.h"
#include "engine/widgets/Slider.h"

namespace vantrel {

class SpriteRenderer;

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

// The game doesn't use the classes below.

/// Shows a progress by moving nodes from one position to another.
class PositionProgressBar : public Implements<Component, IProgressBar> {
    VANTREL_OBJECT(PositionProgressBar)
    Vector3 From, To;
    Link<Transform> Target;
    List<Link<Transform>> Targets;
    bool UseWorldSpace = true;

    float Value() const override { return _value; }
    void SetValue(float value) override;

private:
    float _value = 0;
};

/// A colour of a progress bar. The bar has this colour while the progress isn't higher than `Percent`, which goes from
/// 0 to 1.
class ColorPercent : public Object {
    VANTREL_OBJECT(ColorPercent)
    vantrel::Color Color;
    float Percent = 1;
};

/// A progress bar on the map. After a change, the bar lights up for a moment. A second bar behind it follows slowly, so
/// that the player sees the difference.
class NativeSpriteProgressBar : public Implements<Component, IProgressBar> {
    VANTREL_OBJECT(NativeSpriteProgressBar)
    Link<SpriteRenderer> Foreground;
    Link<SpriteRenderer> AdditionForeground;
    // The scale and the position of the bar when the progress is 1 (`Full`) and when it is 0 (`Zero`).
    Vector2 FullSize, ZeroSize;
    Vector2 FullSizePosition, ZeroSizePosition;
    float AdditionForegroundResizeTimeout = 0.3f;
    float AdditionForegroundResizeDuration = 0.3f;
    Vector3 ColorShift{0.2f, 0.2f, 0.2f};
    List<Ref<ColorPercent>> Colors;
    /// The progress from 0 to 1. Templates and animations set this field and then call `OnChange`.
    float Progress = 0;

    /// Call this after a change of `Progress`.
    void OnChange() { SetValue(Progress); }
    float Value() const override { return _value; }
    void SetValue(float value) override;

protected:
    void WhenAnimated() override { OnChange(); }
    void WhenDisabled() override;

private:
    void Place(SpriteRenderer& bar, float value) const;
    Color ColorAt(float value) const;
    Routine Follow(float from, float to);

    float _value = 0;
    Color _color;  // the colour of the bar when it isn't lit up
    Routine _following;
};

}
