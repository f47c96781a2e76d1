#pragma once

#include "view/binding/families/BooleanBinding.h"

namespace vantrel {

/// Shows a property that contains a number, for example an `int32_t` or a `double`. Subclasses can also change the
/// property, for example when the player moves a slider.
class NumericBinding : public PropertyBinding {
    VANTREL_OBJECT(NumericBinding)
    double GetNumericValue() const { return PropertiesHelper::GetNumber(Found()); }
    virtual void SetNumericValue(double value) { PropertiesHelper::SetNumber(Found(), value); }

protected:
    virtual void ApplyNewValue(double value) = 0;

    void OnChange() override;

private:
    bool _ignoreChanges = false;
};

/// Settings for bindings that keep a value of the view and a property equal. These bindings check the view's value in
/// each frame to notice changes by the player.
class ViewTracking {
public:
    BindingDirection Direction = BindingDirection::TwoWay;
    BindingInitialValue InitialValue = BindingInitialValue::TakeFromModel;

protected:
    /// Returns true if the view must show the current value of the property. With `TakeFromView`, the first value comes
    /// from the view. Until the binding has read it, this function returns false, so that the property doesn't
    /// overwrite it.
    bool ShouldUpdateView() const noexcept {
        const bool mustKeepViewValue = InitialValue == BindingInitialValue::TakeFromView && !_hasViewValue;
        return !mustKeepViewValue && NeedsViewUpdate(Direction);
    }
    /// Call this once when the binding starts. If it returns true, the first value comes from the view, and the caller
    /// must read it now.
    bool BeginWithViewValue() noexcept {
        _hasViewValue = InitialValue == BindingInitialValue::TakeFromView;
        return _hasViewValue;
    }

private:
    bool _hasViewValue = false;  // true as soon as the first value was read from the view
};

/// Shows a number between `Min` and `Max`. The view gets 0 for `Min` and 1 for `Max`. Both bounds can come from the
/// context.
class CustomBoundsNumericBinding : public NumericBinding {
    VANTREL_OBJECT(CustomBoundsNumericBinding)
    double Min = 0;
    double Max = 1;
    int32_t Steps = 1;
    double StopValue = 0;  // the largest value that the player can choose; 0 if there is no such limit
    BindingPath MinPath;
    BindingPath StopPath;
    BindingPath MaxPath;
    BindingPath StepsPath;

    double DataToSlider(double data) const { return Max == Min ? 0 : (data - Min) / (Max - Min); }
    double SliderToData(double part) const { return Max == Min ? 0 : Min + (Max - Min) * part; }

protected:
    virtual void ApplyNewCustomBoundsValue(double part) = 0;
    void SetCustomBoundsNumericValue(double part);
    /// Returns true if two values differ only by rounding. The view stores fewer digits than the property.
    static bool IsSamePart(double a, double b) noexcept;

    void RegisterPaths() override;
    void Bind() override;
    void Unbind() override;
    void ApplyNewValue(double value) override;

private:
    FoundProperty _min, _stop, _max, _steps;
};

class PollingCustomBoundsNumericBinding : public CustomBoundsNumericBinding, public ViewTracking {
    VANTREL_OBJECT(PollingCustomBoundsNumericBinding)
protected:
    virtual double GetValue() = 0;
    virtual void SetValue(double part) = 0;

    void ApplyNewCustomBoundsValue(double part) override;
    void WhenStarted() override;
    void EachFrame() override;

private:
    double _shown = 0;
};

/// Moves its node to one of several positions. The bound property contains the index of the position.
class MultiPositionBinding : public MultiValueBinding<Vector2> {
    VANTREL_OBJECT(MultiPositionBinding)
protected:
    void SetNewValue(const Vector2& position) override;
};

// The game doesn't use the classes below.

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
