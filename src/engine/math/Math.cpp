#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/Register.h"
#include "engine/math/Color32.h"
#include "engine/math/Matrix.h"
#include "engine/math/Rect.h"
#include "engine/math/Vector4.h"

namespace vantrel {

VANTREL_STRUCT(Vector2, FIELD(x), FIELD(y))
VANTREL_STRUCT(Rect, FIELD(x), FIELD(y), FIELD(width), FIELD(height))
VANTREL_STRUCT(Vector4, FIELD(x), FIELD(y), FIELD(z), FIELD(w))
VANTREL_STRUCT(Color32, FIELD(r), FIELD(g), FIELD(b), FIELD(a))
VANTREL_STRUCT(Color, FIELD(r), FIELD(g), FIELD(b), FIELD(a))
VANTREL_STRUCT(Quaternion, FIELD(x), FIELD(y), FIELD(z), FIELD(w))

namespace {

constexpr float DegreesToRadians = std::numbers::pi_v<float> / 180;

/// Converts radians to degrees from 0 to 360. A tiny negative angle is only a rounding error, so it becomes 0 instead
/// of nearly 360.
float ToAngle(float radians) noexcept {
    const float degrees = radians / DegreesToRadians;
    return degrees < -1e-4f ? degrees + 360 : std::max(degrees, 0.0f);
}

}

Quaternion Quaternion::AngleAxis(float degrees, Vector3 axis) noexcept {
    const float half = degrees * DegreesToRadians / 2;
    const auto part = axis.Normalized() * std::sin(half);
    return {part.x, part.y, part.z, std::cos(half)};
}

Quaternion Quaternion::Euler(Vector3 angles) noexcept {
    return AngleAxis(angles.y, {0, 1, 0}) * AngleAxis(angles.x, {1, 0, 0}) * AngleAxis(angles.z, {0, 0, 1});
}

/// First computes the directions of the three turned axes. Then converts them to a quaternion.
///
/// The conversion computes one component of the quaternion first and divides by it to get the others. A division by a
/// small number would be inexact, so there is a formula for each component. The function chooses the formula that
/// starts with a large one.
Quaternion Quaternion::LookRotation(Vector3 forward, Vector3 up) noexcept {
    const auto ahead = forward.Normalized();
    if (ahead == Vector3()) return {};
    auto right = Vector3::Cross(up, ahead).Normalized();
    // If `forward` and `up` are parallel, any direction that is perpendicular to them can be on the right.
    if (right == Vector3()) right = Vector3::Cross({0, 0, 1}, ahead).Normalized();
    if (right == Vector3()) right = {1, 0, 0};
    const auto top = Vector3::Cross(ahead, right);
    const float trace = right.x + top.y + ahead.z;
    // In this case, `w` is larger than 0.5, so start with `w`.
    if (trace > 0) {
        const float scale = std::sqrt(trace + 1) * 2;
        return {(top.z - ahead.y) / scale, (ahead.x - right.z) / scale, (right.y - top.x) / scale, scale / 4};
    }
    // Otherwise start with the largest of `x`, `y` and `z`. For example, `x` is the largest if `right.x` is larger than
    // `top.y` and `ahead.z`.
    if (right.x > top.y && right.x > ahead.z) {
        const float scale = std::sqrt(1 + right.x - top.y - ahead.z) * 2;
        return {scale / 4, (top.x + right.y) / scale, (ahead.x + right.z) / scale, (top.z - ahead.y) / scale};
    }
    if (top.y > ahead.z) {
        const float scale = std::sqrt(1 + top.y - right.x - ahead.z) * 2;
        return {(top.x + right.y) / scale, scale / 4, (ahead.y + top.z) / scale, (ahead.x - right.z) / scale};
    }
    const float scale = std::sqrt(1 + ahead.z - right.x - top.y) * 2;
    return {(ahead.x + right.z) / scale, (ahead.y + top.z) / scale, scale / 4, (right.y - top.x) / scale};
}

Quaternion Quaternion::Normalized() const noexcept {
    const float length = std::sqrt(x * x + y * y + z * z + w * w);
    return length == 0 ? Quaternion() : Quaternion{x / length, y / length, z / length, w / length};
}

Quaternion Quaternion::Slerp(Quaternion from, Quaternion to, float part) noexcept {
    part = std::clamp(part, 0.0f, 1.0f);
    float cosine = from.x * to.x + from.y * to.y + from.z * to.z + from.w * to.w;
    // The quaternions q and -q stand for the same rotation. Use the one that is nearer to `from`. Otherwise the object
    // would turn the long way round, for example by 350 degrees instead of 10.
    if (cosine < 0) {
        cosine = -cosine;
        to = {-to.x, -to.y, -to.z, -to.w};
    }
    float fromWeight = 1 - part, toWeight = part;
    // The exact formula divides by `sin(angle)`, which is nearly 0 if the rotations are nearly equal. In this case, the
    // simple weights `1 - part` and `part` are exact enough.
    if (cosine < 0.9995f) {
        const float angle = std::acos(cosine);
        fromWeight = std::sin(fromWeight * angle) / std::sin(angle);
        toWeight = std::sin(toWeight * angle) / std::sin(angle);
    }
    return Quaternion{fromWeight * from.x + toWeight * to.x, fromWeight * from.y + toWeight * to.y,
                      fromWeight * from.z + toWeight * to.z, fromWeight * from.w + toWeight * to.w}
        .Normalized();
}

Vector3 Quaternion::EulerAngles() const noexcept {
    const float sinPitch = 2 * (w * x - y * z);
    if (std::abs(sinPitch) > 0.99999f)  // When looking straight up or down, the whole rotation is returned as yaw.
        return {sinPitch > 0 ? 90.0f : 270.0f, ToAngle(2 * std::atan2(y, w)), 0};
    return {ToAngle(std::asin(sinPitch)), ToAngle(std::atan2(2 * (w * y + x * z), 1 - 2 * (x * x + y * y))),
            ToAngle(std::atan2(2 * (w * z + x * y), 1 - 2 * (x * x + z * z)))};
}

Matrix Matrix::Inverse() const noexcept {
    const auto yz = Vector3::Cross(y, z), zx = Vector3::Cross(z, x), xy = Vector3::Cross(x, y);
    const float determinant = Vector3::Dot(x, yz);
    if (determinant == 0) {
        // The matrix has no exact inverse, usually because an axis has the length 0. So invert each axis separately: a
        // length of 2 becomes 1/2, and 0 stays 0. This is exact for the axes that aren't 0 if they are perpendicular to
        // each other.
        const auto invertAxis = [](Vector3 axis) {
            const float square = Vector3::Dot(axis, axis);
            return square == 0 ? Vector3() : axis * (1 / square);
        };
        // The inverted axes are the rows of the new matrix, but its fields are the columns.
        const auto newX = invertAxis(x), newY = invertAxis(y), newZ = invertAxis(z);
        Matrix inverse{{newX.x, newY.x, newZ.x}, {newX.y, newY.y, newZ.y}, {newX.z, newY.z, newZ.z}, {}};
        inverse.origin = inverse.Direction(origin) * -1;
        return inverse;
    }
    const float factor = 1 / determinant;
    Matrix inverse{
        Vector3{yz.x, zx.x, xy.x} * factor, Vector3{yz.y, zx.y, xy.y} * factor, Vector3{yz.z, zx.z, xy.z} * factor, {}};
    inverse.origin = inverse.Direction(origin) * -1;
    return inverse;
}

}
