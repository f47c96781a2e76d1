#pragma once

#include "viewmodel/properties/Property.h"

namespace vantrel {

/// Lets a binding read a plain field as if it were a property. It is used if the name in the template belongs to such a
/// field. It can't report changes of the field.
class NotFoundProperty : public Object, public PropertyBase {
public:
    NotFoundProperty(Ref<Object> node, const MemberInfo& field) noexcept : _node(std::move(node)), _field(field) {}

    Value GetRawValue() const override { return Value::Get(*_node, _field); }
    const TypeInfo* GetNestedType() const override { return _field.type; }
    String ToString() const override { return PropertyBase::ToString(); }

private:
    const Ref<Object> _node;
    const MemberInfo& _field;
};

}
