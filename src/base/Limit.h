#pragma once

#include <algorithm>
#include <optional>

namespace vantrel {

/// An upper limit for an amount. `Limit()` means that there is no limit.
class Limit {
public:
    constexpr Limit() = default;
    /// Creates a limit. With `Limit(0)`, nothing is allowed.
    constexpr explicit Limit(double most) : _most(most) {}
    /// Creates a limit from a value in the configuration or in a server's data. There, 0 means that there is no limit.
    static constexpr Limit From(double value) { return value > 0 ? Limit(value) : Limit(); }
    static constexpr Limit Stricter(const Limit& a, const Limit& b) {
        return a && b ? Limit(std::min(*a, *b)) : a ? a : b;
    }

    constexpr explicit operator bool() const { return _most.has_value(); }
    constexpr double operator*() const { return *_most; }

    /// Returns true if no more can be added.
    constexpr bool IsReachedBy(double amount) const { return _most && amount >= *_most; }
    constexpr bool IsExceededBy(double amount) const { return _most && amount > *_most; }
    /// Returns how much may still be added. The result 0 means that nothing may be added.
    constexpr Limit Left(double used) const { return _most ? Limit(std::max(*_most - used, 0.0)) : Limit(); }

private:
    std::optional<double> _most;
};

}
