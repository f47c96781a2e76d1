#pragma once

#include "engine/math/Color.h"
#include "engine/math/Vector2.h"
#include "engine/widgets/Slider.h"

namespace vantrel {

class SpriteRenderer;

/// Shows how far something has come, from 0 to 1.
class IProgressBar : public Interface {
public:
    virtual float Value() const = 0;
    virtual void SetValue(float value) = 0;
};

/// A slider that can't go beyond a value within its bounds, as what the player can afford.
class UUICustomSlider : public Implements<Slider, IProgressBar> {
    VANTREL_OBJECT(UUICustomSlider)
    /// Below 1 for none.
    void SetStopValue(double value) noexcept { _stopValue = static_cast<int32_t>(value); }
    float Value() const override { return Slider::Value(); }
    void SetValue(float value) override { Slider::SetValue(value); }

protected:
    void Set(float value, bool tellsIt) override;

private:
    int32_t _stopValue = 0;
};

/// Moves nodes from one place to another.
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

/// The colour of a bar up to a part of it.
class ColorPercent : public Object {
    VANTREL_OBJECT(ColorPercent)
    vantrel::Color Color;
    float Percent = 1;
};

/// A bar in the world. After a change it lights up for a moment, and a second one follows it slowly.
class NativeSpriteProgressBar : public Implements<Component, IProgressBar> {
    VANTREL_OBJECT(NativeSpriteProgressBar)
    Link<SpriteRenderer> Foreground;
    Link<SpriteRenderer> AdditionForeground;
    // Scale and place of the bar when it is full and when it is empty.
    Vector2 FullSize, ZeroSize;
    Vector2 FullSizePosition, ZeroSizePosition;
    float AdditionForegroundResizeTimeout = 0.3f;
    float AdditionForegroundResizeDuration = 0.3f;
    Vector3 ColorShift{0.2f, 0.2f, 0.2f};
    List<Ref<ColorPercent>> Colors;
    /// For templates and animations.
    float Progress = 0;

    /// After `Progress` was set.
    void OnChange() { SetValue(Progress); }
    float Value() const override { return _value; }
    void SetValue(float value) override;

protected:
    void WhenAnimated() override { OnChange(); }

private:
    void Place(SpriteRenderer& bar, float value) const;
    Color ColorAt(float value) const;
    Routine Follow(float from, float to);

    float _value = 0;
    Color _color;  // without the light
    Routine _following;
};

}
