#pragma once

#include "view/binding/BooleanBinding.h"

namespace vantrel {

/// Compares the numbers at `FirstOperandPath` and `SecondOperandPath`. Calls `OnCompareResultChange` when the result
/// changes.
class NumericPropertyCompareBaseBinding : public BaseBinding {
    VANTREL_OBJECT(NumericPropertyCompareBaseBinding)
    VANTREL_NESTED_ENUM(Comparison, int32_t, Less = -1, Equal = 0, Greater = 1)

    BindingPath FirstOperandPath;
    Comparison CompareType = Comparison::Equal;
    BindingPath SecondOperandPath;
    bool Invert = false;

protected:
    virtual void OnCompareResultChange(bool result) = 0;

    void RegisterPaths() override;
    void Bind() override;
    void Unbind() override { _first = _second = {}; }
    void OnChange() override;

private:
    FoundProperty _first, _second;
    std::optional<bool> _lastResult;
};

/// Stores the result of the condition, so that other components can read it with Value(). The binding itself changes
/// nothing in the view.
class BooleanValueProviderBinding : public BooleanBinding {
    VANTREL_OBJECT(BooleanValueProviderBinding)
    bool Value() const noexcept { return _value; }

protected:
    void ApplyNewValue(bool newValue) override { _value = newValue; }

private:
    bool _value = false;
};

}
