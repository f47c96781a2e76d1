#pragma once

#include "view/binding/BooleanBinding.h"
#include "view/binding/NumericBindings.h"

namespace vantrel {

/// Keeps a number of the view and a property equal.
class PollingNumericBinding : public NumericBinding, public ViewTracking {
    VANTREL_OBJECT(PollingNumericBinding)
protected:
    virtual double GetValue() = 0;
    virtual void SetValue(double value) = 0;

    void ApplyNewValue(double value) override;
    void WhenStarted() override;
    void EachFrame() override;

private:
    double _shown = 0;
};

/// Lets other components read the bound property and subscribe to its changes. So they needn't have a path to the
/// property themselves.
class NumericValueProviderBinding : public NumericBinding {
    VANTREL_OBJECT(NumericValueProviderBinding)
    Notice<double> OnDoubleValueChanged;
    Notice<int32_t> OnIntValueChanged;
    double DoubleValue() const noexcept { return _value; }
    int32_t IntValue() const noexcept { return static_cast<int32_t>(_value); }

protected:
    void ApplyNewValue(double value) override;

private:
    double _value = 0;
};

/// One coordinate of a node's position (P), rotation in degrees (R) or scale (S).
VANTREL_ENUM(PlacementTarget, int32_t, Px = 0, Py = 1, Pz = 2, Rx = 3, Ry = 4, Rz = 5, Sx = 6, Sy = 7, Sz = 8)

class PlacementValueBinding : public NumericBinding {
    VANTREL_OBJECT(PlacementValueBinding)
    PlacementTarget Target = PlacementTarget::Px;

protected:
    void ApplyNewValue(double value) override;
};

class PlacementVariantBinding : public BooleanBinding {
    VANTREL_OBJECT(PlacementVariantBinding)
    PlacementTarget Target = PlacementTarget::Px;
    float FalseValue = 0;
    float TrueValue = 0;

protected:
    void ApplyNewValue(bool newValue) override;
};

/// Keeps a property and a vector of the view equal, for example the position of a node.
class PollingVector3Binding : public PropertyBinding, public ViewTracking {
    VANTREL_OBJECT(PollingVector3Binding)
protected:
    virtual Vector3 GetValue() const = 0;
    virtual void SetValue(const Vector3& value) = 0;

    void OnChange() override;
    void WhenStarted() override;
    void EachFrame() override;

private:
    Vector3 _shown;
    bool _ignoreChanges = false;
};

class LocalPositionBinding : public PollingVector3Binding {
    VANTREL_OBJECT(LocalPositionBinding)
    Vector3 Mul{1, 1, 1};
    Vector3 Add;

protected:
    Vector3 GetValue() const override;
    void SetValue(const Vector3& value) override;
};

class LocalScaleBinding : public PollingVector3Binding {
    VANTREL_OBJECT(LocalScaleBinding)
    Vector3 Mul{1, 1, 1};
    Vector3 Add;

protected:
    Vector3 GetValue() const override;
    void SetValue(const Vector3& value) override;
};

class LocalEulerAnglesBinding : public PollingVector3Binding {
    VANTREL_OBJECT(LocalEulerAnglesBinding)
protected:
    Vector3 GetValue() const override;
    void SetValue(const Vector3& value) override;
};

class MultiPositionsDictionaryBinding : public DictionaryBinding<int32_t, Vector2> {
    VANTREL_OBJECT(MultiPositionsDictionaryBinding)
protected:
    void SetNewValue(const Vector2& position) override;
};

}
