#pragma once

#include <optional>

namespace vantrel {

/// Compares values that may be missing. `Known(a) < b` is false if one of them is missing, while `std::optional` itself
/// treats a missing value as the smallest one. This class has no `==`, because `std::optional` already compares as we
/// need it: two missing values are equal.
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
