#pragma once

#include <cstddef>
#include <functional>

#include "base/Ref.h"

namespace vantrel {

// Collections compare and hash their elements with these functions. For objects they call Object::Equals() and
// GetHashCode().

template <class T>
bool AreEqual(const T& a, const T& b) {
    return a == b;
}
template <class T>
bool AreEqual(const Ref<T>& a, const Ref<T>& b) {
    if (a == b) return true;
    return a && b && ObjectOf(a.Get()).Equals(ObjectOf(b.Get()));
}

/// Returns the hash code of a key. A struct that is used as a key needs a method `int32_t GetHashCode() const`.
template <class T>
size_t HashOf(const T& value) {
    if constexpr (requires { value.GetHashCode(); })
        return static_cast<size_t>(static_cast<uint32_t>(value.GetHashCode()));
    else
        return std::hash<T>()(value);
}
template <class T>
size_t HashOf(const Ref<T>& value) {
    return value ? static_cast<size_t>(static_cast<uint32_t>(ObjectOf(value.Get()).GetHashCode())) : 0;
}

}
