#pragma once

#include "viewmodel/properties/Property.h"

namespace vantrel {

/// A property that reads a plain field of an object. Bindings can only read properties, so they get a `FieldProperty`
/// if the name in the template belongs to a plain field. Bindings don't notice later changes of this field.
class FieldProperty : public Object, public PropertyBase {
public:
    FieldProperty(Ref<Object> node, const MemberInfo& field) noexcept : _node(std::move(node)), _field(field) {}

    Value GetRawValue() const override { return Value::Get(*_node, _field); }
    const TypeInfo* GetNestedType() const override { return _field.type; }
    String ToString() const override { return PropertyBase::ToString(); }

private:
    const Ref<Object> _node;
    const MemberInfo& _field;
};

}
