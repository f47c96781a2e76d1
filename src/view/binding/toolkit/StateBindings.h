#pragma once

#include "view/binding/families/NumericBindings.h"
#include "view/widgets/StateController.h"

namespace vantrel {

/// Gives the node the look of something that can be used, or of something that can't.
class UUIDisableHsvBinding : public BooleanBinding {
    VANTREL_OBJECT(UUIDisableHsvBinding)
    Link<Component> TargetForDisable;
    bool Recursively = false;

protected:
    void ApplyNewValue(bool newValue) override;
};

/// And switches the widget of the node on and off.
///
///     UUIButtonDisableHsvBinding: {Path: CanBuy}
class UUIButtonDisableHsvBinding : public UUIDisableHsvBinding {
    VANTREL_OBJECT(UUIButtonDisableHsvBinding)
protected:
    void ApplyNewValue(bool newValue) override;
};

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

/// One of the basic looks of a controller, by its number.
class UUIMultiHsvBinding : public NumericBinding {
    VANTREL_OBJECT(UUIMultiHsvBinding)
    Link<StateController> Controller;

protected:
    void ApplyNewValue(double value) override;
};

/// As long as its second property is true; otherwise its image is shifted.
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

/// Puts the controller into its active look.
class HsvBinding : public BooleanBinding {
    VANTREL_OBJECT(HsvBinding)
    Link<StateController> Target;
    bool Recursively = false;

protected:
    void ApplyNewValue(bool newValue) override;
};

/// Shifts the colours of its node by three numbers, each from a property or as it is told here.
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
