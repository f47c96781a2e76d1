#pragma once

#include <initializer_list>

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

/// A point of a curve. `inTangent` is the slope of the curve just before the point, and `outTangent` the slope after
/// it. If one of the slopes between two points is infinite, the curve keeps the first value and then jumps. In
/// templates, a point is written as `[time, value]` or `[time, value, inTangent, outTangent]`. Without slopes, both are
/// 0, so the curve is flat at this point.
struct CurveKey {
    static constexpr bool IsPlainMemory = true;
    static const TypeInfo ThisType;

    float time = 0, value = 0, inTangent = 0, outTangent = 0;
};

/// A value that changes smoothly with time or progress. In templates, `Curve: {Keys: [[0, 0], [2, 1]]}` is a curve that
/// rises from 0 to 1 within 2 seconds.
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
    /// Returns the value of the last key up to this time. So the value jumps at each key instead of changing smoothly.
    float EvaluateInSteps(float time) const;
    /// Returns the time of the last key.
    float Duration() const;

private:
    /// Returns the index of the first key after this time.
    int32_t NextKey(float time) const;
};

}
