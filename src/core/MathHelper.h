#pragma once

#include <algorithm>
#include <cmath>
#include <limits>

#include "core/Vector3.h"

namespace vantrel {

class MathHelper {
public:
    // Here, a number counts as zero if it is 0 or the smallest positive or negative number.

    template <class Real>
    static bool IsZero(Real v) noexcept {
        return std::abs(v) <= Epsilon<Real>;
    }
    template <class Real>
    static constexpr bool IsGreaterThanZero(Real v) noexcept {
        return v > Epsilon<Real>;
    }
    static constexpr bool IsZeroOrLess(double v) noexcept { return v < Epsilon<double>; }
    static bool IsEquals(float a, float b) noexcept { return std::abs(a - b) < Epsilon<float>; }

    template <class Number>
    static constexpr Number RestrictIfGreaterThan(Number value, Number upperBound) noexcept {
        return std::min(value, upperBound);
    }

    // Round to a number of decimals. A negative number rounds to tens, hundreds and so on. Floats are calculated with
    // float precision.

    template <class Real>
    static double RoundToLower(Real value, int digits) noexcept {
        const Real power = static_cast<Real>(std::pow(Real{10}, static_cast<Real>(digits)));
        return std::floor(power * value) / power;
    }
    template <class Real>
    static double RoundToHigher(Real value, int digits) noexcept {
        const Real power = static_cast<Real>(std::pow(Real{10}, static_cast<Real>(digits)));
        return std::ceil(power * value) / power;
    }

    /// Limits an angle in degrees to the range from `min` to `max`. The range may contain 0. An angle outside is turned
    /// to the nearer end of the range. An angle inside is returned as a value from 0 to 360.
    static float ClampAngle(float value, float min, float max) noexcept;

    static void CrossFast(const Vector3& lhs, const Vector3& rhs, Vector3& result) noexcept {
        result = {lhs.y * rhs.z - lhs.z * rhs.y, lhs.z * rhs.x - lhs.x * rhs.z, lhs.x * rhs.y - lhs.y * rhs.x};
    }
    /// Scales the vector to length 1. A vector that is almost zero becomes zero.
    static void NormalizeFast(Vector3& v) noexcept;
    /// Returns the point that is nearest to `t` on the straight line from `a` to `b`. The line ends at these points.
    static Vector3 GetHeightPoint(const Vector3& t, const Vector3& a, const Vector3& b) noexcept;

private:
    template <class Real>
    static constexpr Real Epsilon = std::numeric_limits<Real>::denorm_min();
};

}
