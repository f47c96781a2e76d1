#pragma once

#include "engine/math/Color.h"
#include "view/binding/BooleanBinding.h"
#include "view/binding/NumericBindings.h"
#include "view/fx/Movement.h"

namespace vantrel {

class Graphic;
class Sprite;
class SpriteRenderer;

/// Gives a graphic one of two colours. The opacity changes too, because it is part of the colour.
class UUIColorBooleanBinding : public BooleanBinding {
    VANTREL_OBJECT(UUIColorBooleanBinding)
    Link<Graphic> Target;
    Color True = Color::White();
    Color False = Color::White();

protected:
    void ApplyNewValue(bool newValue) override;
};

/// Gives a graphic one of several colours. The bound property contains the index of the colour.
class UUIMultiColorBinding : public MultiValueBinding<Color> {
    VANTREL_OBJECT(UUIMultiColorBinding)
    /// If null, the binding uses the graphic of its own node.
    Link<Graphic> GraphicsReceiver;

protected:
    void SetNewValue(const Color& color) override;
};

class UUIMultiShadowColorBinding : public MultiValueBinding<Color> {
    VANTREL_OBJECT(UUIMultiShadowColorBinding)
protected:
    void SetNewValue(const Color& color) override;
};

class UUIMultiSpriteBinding : public MultiValueBinding<Link<Sprite>> {
    VANTREL_OBJECT(UUIMultiSpriteBinding)
    bool KeepOriginalSize = false;

protected:
    void SetNewValue(const Link<Sprite>& sprite) override;
};

class UUIMultiSpriteDictionaryBinding : public DictionaryBinding<int32_t, Link<Sprite>> {
    VANTREL_OBJECT(UUIMultiSpriteDictionaryBinding)
    bool KeepOriginalSize = false;

protected:
    void SetNewValue(const Link<Sprite>& sprite) override;
};

/// Shows a value from 0 to 1 as a ring or a bar.
class UUIRadialProgressBinding : public NumericBinding {
    VANTREL_OBJECT(UUIRadialProgressBinding)
    /// If true, the ring fills up as the value grows. Otherwise it empties.
    bool Reverse = false;
    /// The direction in which the ring fills up.
    bool Clockwise = true;

protected:
    void Unbind() override;
    void ApplyNewValue(double value) override;
    void WhenDisabled() override { _glide.Finish(); }

private:
    Glide _glide;
    float _lastChange = -1;  // the time of the last change; -1 before the first one
};

/// Fills a bar to show a value relative to its maximum, for example the experience that is needed for the next level.
class UUIExperienceBinding : public NumericBinding {
    VANTREL_OBJECT(UUIExperienceBinding)
    /// The property with the maximum.
    BindingPath NextValue;
    /// Keeps the bar away from both ends. For example, with 0.07 the bar is filled to 7% at 0 and to 93% at the
    /// maximum.
    float Shift = 0.07f;

protected:
    void RegisterPaths() override;
    void Bind() override;
    void Unbind() override;
    void ApplyNewValue(double value) override;

private:
    FoundProperty _maximum;
};

class UUIMultiAngleBinding : public MultiValueBinding<Vector3> {
    VANTREL_OBJECT(UUIMultiAngleBinding)
    /// The node to rotate. If null, the binding rotates its own node.
    Link<Transform> Target;

protected:
    void SetNewValue(const Vector3& angles) override;
};

class MultiSpriteNativeBinding : public MultiValueBinding<Link<Sprite>> {
    VANTREL_OBJECT(MultiSpriteNativeBinding)
protected:
    void SetNewValue(const Link<Sprite>& sprite) override;
};
class SpriteMultiColorBinding : public MultiValueBinding<Color> {
    VANTREL_OBJECT(SpriteMultiColorBinding)
    Link<vantrel::SpriteRenderer> SpriteReceiver;

protected:
    void SetNewValue(const Color& color) override;
};

/// Makes the node look disabled, for example grey, while the condition is false.
class UUIDisableHsvBinding : public BooleanBinding {
    VANTREL_OBJECT(UUIDisableHsvBinding)
    Link<Component> TargetForDisable;
    bool Recursively = false;

protected:
    void ApplyNewValue(bool newValue) override;
};

/// Disables a widget while the condition is false: the node looks disabled, and the player can't use it.
///
///     UUIButtonDisableHsvBinding: {Path: CanBuy}
class UUIButtonDisableHsvBinding : public UUIDisableHsvBinding {
    VANTREL_OBJECT(UUIButtonDisableHsvBinding)
protected:
    void ApplyNewValue(bool newValue) override;
};

}
