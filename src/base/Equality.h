#pragma once

#include <cstddef>
#include <functional>

#include "base/Ref.h"

namespace vantrel {

// Equality and hash as collections see them: objects are asked (`Object::Equals`), values compared.

template <class T>
bool AreEqual(const T& a, const T& b) {
    return a == b;
}
template <class T>
bool AreEqual(const Ref<T>& a, const Ref<T>& b) {
    if (a == b) return true;
    return a && b && ObjectOf(a.Get()).Equals(ObjectOf(b.Get()));
}

/// A struct takes part with `int32_t GetHashCode() const`.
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
