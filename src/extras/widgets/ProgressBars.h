#pragma once

#include "engine/math/Color.h"
#include "engine/math/Vector2.h"
#include "extras/widgets/Images.h"
#include "view/binding/BooleanBinding.h"
#include "view/widgets/ProgressBars.h"

namespace vantrel {

class SpriteRenderer;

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

/// Shows a running light in a row of images, which are the children of its node. The light is the image
/// `DynamicSprite`, which lies over one image after the other. If the bound value is true, the light runs backwards,
/// from the last image to the first. If the value is false, the light runs forwards, and all images are turned upside
/// down to show the other direction.
class UUIInventoryItemProgressBinding : public BooleanBinding {
    VANTREL_OBJECT(UUIInventoryItemProgressBinding)
    Link<UUIImage> DynamicSprite;
    /// `DynamicSprite` stays over each image for this time, in seconds.
    float Duration = 0.2f;

protected:
    void ApplyNewValue(bool newValue) override;
    void WhenCreated() override;

private:
    Routine SwitchSprite(bool backwards);
    std::vector<Link<UUIImage>> _images;
};

}
