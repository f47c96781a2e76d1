#pragma once

#include "view/binding/families/NumericBindings.h"
#include "view/widgets/StateController.h"

namespace vantrel {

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

// The game doesn't use the classes below.

class UUIDisableBinding : public BooleanBinding {
    VANTREL_OBJECT(UUIDisableBinding)
    Link<UUIDisableControl> UuiDisableControl;

protected:
    void ApplyNewValue(bool newValue) override;
};

class UUIMultiDisableBinding : public BooleanBinding {
    VANTREL_OBJECT(UUIMultiDisableBinding)
    Link<UUIMultiDisableControl> UuiDisableControl;

protected:
    void ApplyNewValue(bool newValue) override;
};

/// Chooses the look of a widget. Its `StateController` has several looks, called presets, for example a red and a green
/// button. The bound property contains the index of the preset.
class UUIMultiHsvBinding : public NumericBinding {
    VANTREL_OBJECT(UUIMultiHsvBinding)
    Link<StateController> Controller;

protected:
    void ApplyNewValue(double value) override;
};

/// Like `UUIMultiHsvBinding`, but for an image that can also look disabled. While the property at `PathEnabled` is
/// false, the image has the colours of `DisabledHsl`.
class UUIMultiHsvBindingWithEnabledParam : public UUIMultiHsvBinding {
    VANTREL_OBJECT(UUIMultiHsvBindingWithEnabledParam)
    BindingPath PathEnabled;
    Vector3 DisabledHsl;

protected:
    void RegisterPaths() override;
    void Bind() override;
    void Unbind() override;
    void ApplyNewValue(double value) override;

private:
    FoundProperty _enabled;
};

/// Sets the state of a `StateController` to active while the condition is true, otherwise to normal. The controller
/// then changes the look of its widget.
class HsvBinding : public BooleanBinding {
    VANTREL_OBJECT(HsvBinding)
    Link<StateController> Target;
    bool Recursively = false;

protected:
    void ApplyNewValue(bool newValue) override;
};

/// Changes hue, saturation and lightness of its node. Each of the three values comes from a property or from a field.
class HsvColorBinding : public BaseBinding {
    VANTREL_OBJECT(HsvColorBinding)
    BindingPath PathH, PathS, PathV;
    int32_t H = 0, S = 0, V = 0;
    bool Recursively = false;

protected:
    void RegisterPaths() override;
    void Bind() override;
    void Unbind() override { _h = _s = _v = {}; }
    void OnChange() override;

private:
    FoundProperty _h, _s, _v;
};

}
