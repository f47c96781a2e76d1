#pragma once

#include <type_traits>

#include "base/Ref.h"
#include "base/TypeInfo.h"

namespace vantrel {

/// Says of the objects below a copy which ones aren't copied.
class CloneRules {
public:
    /// What the copy refers to in place of this one, which may be itself; null for a copy of it.
    virtual const Object* Instead(const Object& original) const = 0;

protected:
    ~CloneRules() = default;
};

Ref<Object> CloneObject(const Object* object);
/// Replaces the value of a variable of this type by a deep copy of another.
void CloneValue(const TypeInfo& type, const void* from, void* to, const CloneRules* rules = nullptr);

/// A deep copy of a record or a value, made by the tables of its classes: all stored members, hidden ones too, and
/// nothing that isn't in a table. Everything below is copied with its run-time type; an object that is held twice
/// becomes two. Objects that can't be made by name throw.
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
