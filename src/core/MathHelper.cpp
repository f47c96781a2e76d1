#include "core/MathHelper.h"

namespace vantrel {

/// Returns by how many degrees an angle must change to become another one, on the shorter way. From 350 to 10 degrees,
/// this is 20, and from 10 to 350 degrees, it is -20.
static float ShortestTurn(float from, float to) noexcept {
    const float way = to - from;
    const float turn = std::clamp(way - std::floor(way / 360) * 360, 0.0f, 360.0f);
    return turn > 180 ? turn - 360 : turn;
}

float MathHelper::ClampAngle(float value, float min, float max) noexcept {
    float angle = std::fmod(value, 360.0f);
    if (angle < 0) angle += 360;
    // If `min` is larger than `max`, the range contains 0. For example, it goes from 350 to 10 degrees.
    const bool containsZero = min > max;
    const bool isOutside = containsZero ? angle > max && angle < min : angle < min || angle > max;
    if (!isOutside) return angle;
    const float toMin = ShortestTurn(angle, min);
    const float toMax = ShortestTurn(angle, max);
    return angle + (std::abs(toMin) < std::abs(toMax) ? toMin : toMax);
}

void MathHelper::NormalizeFast(Vector3& v) noexcept {
    const float length = v.Length();
    v = length > 1e-5f ? Vector3{v.x / length, v.y / length, v.z / length} : Vector3{};
}

Vector3 MathHelper::GetHeightPoint(const Vector3& t, const Vector3& a, const Vector3& b) noexcept {
    Vector3 direction = b - a;
    const float length = direction.Length();
    NormalizeFast(direction);
    const float along = Vector3::Dot(direction, t - a);
    if (along <= 0) return a;
    return along >= length ? b : a + direction * along;
}

}
