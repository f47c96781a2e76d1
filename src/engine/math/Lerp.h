#pragma once

#include <algorithm>

#include "engine/math/Color.h"
#include "engine/math/Vector2.h"

namespace vantrel {

/// Returns a value between `from` and `to`. If `part` is less than 0 or more than 1, the result lies outside.
template <class T>
constexpr T LerpUnclamped(T from, T to, float part) noexcept {
    return from + (to - from) * part;
}
constexpr Color LerpUnclamped(const Color& from, const Color& to, float part) noexcept {
    return {LerpUnclamped(from.r, to.r, part), LerpUnclamped(from.g, to.g, part), LerpUnclamped(from.b, to.b, part),
            LerpUnclamped(from.a, to.a, part)};
}
/// Like `LerpUnclamped`, but the result always lies between the two values.
template <class T>
constexpr T Lerp(T from, T to, float part) noexcept {
    return LerpUnclamped(from, to, std::clamp(part, 0.0f, 1.0f));
}

}
