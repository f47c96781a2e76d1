#pragma once

#include <initializer_list>

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

/// A point of a curve with the slopes before and after it. With slope 0, the curve is flat there. If a slope between
/// two points is infinite, the curve keeps the first value and then jumps. In templates, a point is written as `[time,
/// value]` or with both slopes, for example `[0.5, 1, 0, 2]`.
struct CurveKey {
    static constexpr bool IsPlainMemory = true;
    static const TypeInfo ThisType;

    float time = 0, value = 0, inTangent = 0, outTangent = 0;
};

/// A value that changes smoothly with time or progress, for example `Curve: {Keys: [[0, 0, 0, 1], [1, 1, 1, 0]]}`.
class AnimationCurve : public Object {
    VANTREL_OBJECT(AnimationCurve)
    AnimationCurve() = default;
    AnimationCurve(std::initializer_list<CurveKey> keys);
    /// Returns a straight line from 0 to 1.
    static Ref<AnimationCurve> Linear();

    /// The points of the curve, sorted by time.
    List<CurveKey> Keys = List<CurveKey>::New();

    /// Returns the value of the curve at this time. It is constant before the first key and after the last one. Without
    /// keys, it is 0.
    float Evaluate(float time) const;
    /// Returns the value of the last key before this time without interpolation.
    float EvaluateInSteps(float time) const;
    /// Returns the time of the last key.
    float Duration() const;

private:
    /// Returns the index of the first key after this time.
    int32_t NextKey(float time) const;
};

}
