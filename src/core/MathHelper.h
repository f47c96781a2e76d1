#pragma once

#include <algorithm>
#include <cmath>
#include <limits>

#include "core/Vector3.h"

namespace vantrel {

class MathHelper {
public:
    // Zero here is zero itself and the smallest number next to it.

    template <class Real>
    static bool IsZero(Real v) noexcept {
        return std::abs(v) <= Epsilon<Real>;
    }
    template <class Real>
    static constexpr bool IsGreaterThanZero(Real v) noexcept {
        return v > Epsilon<Real>;
    }
    /// True for 0 as well: the callers mean "nothing left".
    static constexpr bool IsLessThanZero(double v) noexcept { return v < Epsilon<double>; }
    static bool IsEquals(float a, float b) noexcept { return std::abs(a - b) < Epsilon<float>; }

    /// The bound itself is allowed.
    template <class Number>
    static constexpr Number RestrictIfGreaterThan(Number value, Number upperBoundExclusive) noexcept {
        return std::min(value, upperBoundExclusive);
    }

    // To a number of decimals; a negative one rounds to tens, hundreds and so on. For a float all is done in floats.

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

    /// An angle in degrees, turned the shorter way into the range from `min` to `max`, which may lead over 0. An angle
    /// inside is given within 0 to 360; one that had to be turned may leave it.
    static float ClampAngle(float value, float min, float max) noexcept;

    static void CrossFast(const Vector3& lhs, const Vector3& rhs, Vector3& result) noexcept {
        result = {lhs.y * rhs.z - lhs.z * rhs.y, lhs.z * rhs.x - lhs.x * rhs.z, lhs.x * rhs.y - lhs.y * rhs.x};
    }
    /// To length 1; a vector that is all but zero becomes zero.
    static void NormalizeFast(Vector3& v) noexcept;
    /// The point between a and b that is nearest to t.
    static Vector3 GetHeightPoint(const Vector3& t, const Vector3& a, const Vector3& b) noexcept;

private:
    template <class Real>
    static constexpr Real Epsilon = std::numeric_limits<Real>::denorm_min();
};

}
