#pragma once

#include "view/binding/ChoiceBindings.h"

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

}
