#include "viewmodel/properties/Property.h"

#include <cmath>

#include "base/Number.h"
#include "base/text/Format.h"

namespace vantrel {

constinit const TypeInfo PropertyBase::ThisType = {.name = "Property", .kind = TypeKind::Struct};

void PropertyBase::OnValueChanged() {
    OnChange.Raise();
    _crossBindings.Update();
}

String PropertyBase::ToString() const {
    const auto* type = GetNestedType();
    return Format("{0}: {1}", type ? type->Name() : String(), GetRawValue().ToString());
}

bool FloatProperty::IsValueDifferent(const float& value) const { return std::abs(Value() - value) > 1e-7f; }
bool DoubleProperty::IsValueDifferent(const double& value) const { return std::abs(Value() - value) > 1e-6; }

bool StringProperty::Set(int32_t value) { return Set(vantrel::ToString(value)); }
bool StringProperty::Set(int64_t value) { return Set(vantrel::ToString(value)); }
bool StringProperty::Set(double value) { return Set(vantrel::ToString(value)); }

bool StringProperty::SetImpl(String value, bool forceNotify) {
    _localizationKey = nullptr;
    return Property::SetImpl(std::move(value), forceNotify);
}

/// Returns true if the text has changed.
bool StringProperty::SetLocalizedValue(const String& key) {
    if (key == _localizationKey) return false;
    const auto text = key == "" ? key : Localized(key);  // an empty key means an empty text
    const bool isChanged = Set(text);
    // `Set` is ignored if a handler of `OnChange` has called this function. Then the property still has its old text,
    // so don't store the new key. Otherwise the next call with this key would do nothing.
    if (Value() == text) _localizationKey = key;
    return isChanged;
}

}
