#pragma once

#include <initializer_list>

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

/// A point of a curve, with its slope before and behind it. Without slopes the curve is level there; between points of
/// which one has an infinite slope it keeps the value of the first and then jumps. Templates write `[0.5, 1]`.
struct CurveKey {
    static constexpr bool IsPlainMemory = true;
    static const TypeInfo ThisType;

    float time = 0, value = 0, inTangent = 0, outTangent = 0;
};

/// A value that changes smoothly with time, or with progress: `Curve: {Keys: [[0, 0, 0, 1], [1, 1, 1, 0]]}`.
class AnimationCurve : public Object {
    VANTREL_OBJECT(AnimationCurve)
    AnimationCurve() = default;
    AnimationCurve(std::initializer_list<CurveKey> keys);
    /// From 0 to 1, straight.
    static Ref<AnimationCurve> Linear();

    /// By time.
    List<CurveKey> Keys = List<CurveKey>::New();

    /// Before the first key and behind the last the curve has their values; without keys it is 0.
    float Evaluate(float time) const;
    /// The same without a way from one key to the next.
    float EvaluateInSteps(float time) const;
    /// The time of the last key.
    float Duration() const;

private:
    /// The number of the first key behind a time.
    int32_t NextKey(float time) const;
};

}
