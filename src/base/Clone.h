#pragma once

#include <type_traits>

#include "base/Ref.h"
#include "base/TypeInfo.h"

namespace vantrel {

/// CloneValue() usually also copies all objects to which the copied value refers. These rules make exceptions. For
/// example, a field of a copied screen must refer to the new close button, and not to another copy of the old one.
class CloneRules {
public:
    /// `original` is an object to which the copied value refers. Returns the object to which the copy shall refer,
    /// which can be `original` itself. Returns null if the copy needs its own copy of `original`.
    virtual const Object* Instead(const Object& original) const = 0;

protected:
    ~CloneRules() = default;
};

Ref<Object> CloneObject(const Object* object);
/// Sets the variable `to` to a deep copy of the variable `from`. `type` is the type of both variables. `rules` can
/// exclude some objects from being copied.
void CloneValue(const TypeInfo& type, const void* from, void* to, const CloneRules* rules = nullptr);

/// Returns a deep copy of a record or a value. Copies all members that VANTREL_TYPE lists, except for computed ones. If
/// a member refers to an object of a derived class, the copy has an object of the same derived class. If two members
/// refer to one object, the copy has two objects. Throws if a class can't be created by its name.
template <class T>
Ref<std::remove_const_t<T>> Clone(const Ref<T>& object) {
    using Copy = std::remove_const_t<T>;
    return Ref<Copy>::Adopt(static_cast<Copy*>(CloneObject(object.Get()).Detach()));
}
template <class T>
T Clone(const T& value) {
    T clone{};
    CloneValue(*TypeOf<T>, &value, &clone);
    return clone;
}

}
