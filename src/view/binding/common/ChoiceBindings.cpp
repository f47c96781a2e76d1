/*
 * Lets a binding depend on several properties. One type follows a whole list of them, the other
 * compares two and calls `OnCompareResultChange` only when the outcome differs from the last one.
 */
#include "view/binding/common/ChoiceBindings.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(PropertyBinding, Binding, "Assets.Core.Views.Binding.PropertyBinding")
VANTREL_TYPE(MultiPropertiesBinding, MultiBinding, "Assets.Core.Views.Binding.MultiPropertiesBinding")
VANTREL_TYPE(NumericPropertyCompareBaseBinding, BaseBinding,
    "Assets.Core.Views.Binding.NumericPropertyCompareBaseBinding",
    FIELD(FirstOperandPath), FIELD(CompereType), FIELD(SecondOperandPath), FIELD(Invert))

void MultiPropertiesBinding::Bind() {
    if (!Paths) return;
    // A path that leads to nothing adds no entry, so positions in `_properties` can differ from
    // those in `Paths`.
    for (const auto& path : Paths)
        if (auto property = Follow(path)) _properties.push_back(std::move(property));
}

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
    const bool matches = PropertiesHelper::Compare(_first, _second) == static_cast<int32_t>(CompereType);
    if (matches == _lastResult) return;
    // This is the result before `Invert`. With `Invert`, a match is passed on as false.
    _lastResult = matches;
    OnCompareResultChange(matches != Invert);
}

}
