#pragma once

#include <algorithm>

#include "engine/math/Color.h"
#include "engine/math/Vector2.h"

namespace vantrel {

/// So far on the way from one to the other; behind the ends too.
template <class T>
constexpr T LerpUnclamped(T from, T to, float part) noexcept {
    return from + (to - from) * part;
}
constexpr Color LerpUnclamped(const Color& from, const Color& to, float part) noexcept {
    return {LerpUnclamped(from.r, to.r, part), LerpUnclamped(from.g, to.g, part), LerpUnclamped(from.b, to.b, part),
            LerpUnclamped(from.a, to.a, part)};
}
/// Between the two.
template <class T>
constexpr T Lerp(T from, T to, float part) noexcept {
    return LerpUnclamped(from, to, std::clamp(part, 0.0f, 1.0f));
}

}
