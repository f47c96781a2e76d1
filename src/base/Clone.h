#pragma once

#include <type_traits>

#include "base/Ref.h"
#include "base/TypeInfo.h"

namespace vantrel {

/// Decides which objects are shared instead of copied.
class CloneRules {
public:
    /// Returns the object that replaces `original` in the copy, such as `original` itself. Returns null if `original`
    /// must be copied.
    virtual const Object* Instead(const Object& original) const = 0;

protected:
    ~CloneRules() = default;
};

Ref<Object> CloneObject(const Object* object);
/// Replaces the variable `to` by a deep copy of the variable `from`. `type` is the type of both variables.
void CloneValue(const TypeInfo& type, const void* from, void* to, const CloneRules* rules = nullptr);

/// Returns a deep copy of a record or a value. Copies all members that VANTREL_TYPE lists, except for computed ones.
/// Objects are copied with their real class. If two members refer to one object, the copy has two objects. Throws if a
/// class can't be created by its name.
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
