#pragma once

#include <optional>

namespace vantrel {

/// Compares values that may be absent: `Known(a) < b` is false when either is absent, where `std::optional` itself
/// takes an absent value for the smallest. Equality needs no help.
template <class T>
class Known {
public:
    explicit constexpr Known(std::optional<T> value) : _value(value) {}
    explicit constexpr Known(T value) : _value(value) {}

    constexpr bool operator<(const std::optional<T>& other) const { return _value && other && *_value < *other; }
    constexpr bool operator>(const std::optional<T>& other) const { return _value && other && *_value > *other; }
    constexpr bool operator<=(const std::optional<T>& other) const { return _value && other && *_value <= *other; }
    constexpr bool operator>=(const std::optional<T>& other) const { return _value && other && *_value >= *other; }

private:
    std::optional<T> _value;
};
template <class T>
Known(std::optional<T>) -> Known<T>;
template <class T>
Known(T) -> Known<T>;

}
