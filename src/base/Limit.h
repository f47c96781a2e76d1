#pragma once

#include <algorithm>
#include <optional>

namespace vantrel {

/// The most that there may be of something, or no limit at all, for which configuration and servers say 0.
class Limit {
public:
    constexpr Limit() = default;
    /// As it is: 0 leaves room for nothing.
    constexpr explicit Limit(double most) : _most(most) {}
    /// As they say it.
    static constexpr Limit From(double told) { return told > 0 ? Limit(told) : Limit(); }
    static constexpr Limit Stricter(const Limit& a, const Limit& b) {
        return a && b ? Limit(std::min(*a, *b)) : a ? a : b;
    }

    constexpr explicit operator bool() const { return _most.has_value(); }
    constexpr double operator*() const { return *_most; }

    /// No room is left for one more.
    constexpr bool IsReachedBy(double amount) const { return _most && amount >= *_most; }
    constexpr bool IsExceededBy(double amount) const { return _most && amount > *_most; }
    /// What may still be added; maybe nothing.
    constexpr Limit Left(double used) const { return _most ? Limit(std::max(*_most - used, 0.0)) : Limit(); }

private:
    std::optional<double> _most;
};

}
