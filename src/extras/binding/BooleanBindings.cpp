/*
 * Follows two properties and, once both are found, compares them at each change, but tells the
 * derived class only about a new result.
 */
#include "extras/binding/BooleanBindings.h"

#include "base/Register.h"
#include "view/binding/PropertiesHelper.h"

namespace vantrel {

VANTREL_TYPE(NumericPropertyCompareBaseBinding, BaseBinding,
    FIELD(FirstOperandPath), FIELD(CompareType), FIELD(SecondOperandPath), FIELD(Invert))
VANTREL_TYPE(BooleanValueProviderBinding, BooleanBinding)

void NumericPropertyCompareBaseBinding::RegisterPaths() {
    RegisterPath(FirstOperandPath);
    RegisterPath(SecondOperandPath);
}

void NumericPropertyCompareBaseBinding::Bind() {
    _first = Follow(FirstOperandPath);
    if (_first) _second = Follow(SecondOperandPath);
}

void NumericPropertyCompareBaseBinding::OnChange() {
    BaseBinding::OnChange();
    if (!_first || !_second) return;
    // With `Less`, only a result of exactly -1 matches, and `Invert` then reports this match as
    // false.
    const bool matches = PropertiesHelper::Compare(_first, _second) == static_cast<int32_t>(CompareType);
    // `_lastResult` starts empty, so the first comparison is always reported. Unbind() keeps it,
    // so binding again reports only a different result.
    if (matches == _lastResult) return;
    _lastResult = matches;
    OnCompareResultChange(matches != Invert);
}

}
