#include "engine/animation/AnimationCurve.h"

#include <algorithm>
#include <cmath>

#include "base/Register.h"

namespace vantrel {

VANTREL_STRUCT(CurveKey, FIELD(time), FIELD(value), FIELD(inTangent), FIELD(outTangent))
VANTREL_TYPE(AnimationCurve, Object, FIELD(Keys))

AnimationCurve::AnimationCurve(std::initializer_list<CurveKey> keys) {
    for (const auto& key : keys) Keys.Add(key);
}

Ref<AnimationCurve> AnimationCurve::Linear() {
    return New<AnimationCurve>(std::initializer_list<CurveKey>{{0, 0, 0, 1}, {1, 1, 1, 0}});
}

float AnimationCurve::Duration() const { return Keys.IsNullOrEmpty() ? 0 : Keys[Keys.Count() - 1].time; }

/// Returns the index of the first key after this time, or the number of keys if there is none. Uses a binary search.
int32_t AnimationCurve::NextKey(float time) const {
    int32_t next = 0;
    for (int32_t end = Keys.Count(); next < end;) {
        const int32_t middle = next + (end - next) / 2;
        if (Keys[middle].time <= time)
            next = middle + 1;
        else
            end = middle;
    }
    return next;
}

float AnimationCurve::EvaluateInSteps(float time) const {
    return Keys.IsNullOrEmpty() ? 0 : Keys[std::max(NextKey(time) - 1, 0)].value;
}

float AnimationCurve::Evaluate(float time) const {
    if (Keys.IsNullOrEmpty()) return 0;
    const int32_t next = NextKey(time);
    if (next == 0) return Keys[0].value;
    if (next == Keys.Count()) return Keys[next - 1].value;
    const auto from = Keys[next - 1], to = Keys[next];
    // If a slope is infinite, the curve keeps the value of the first point and jumps at the second one.
    if (std::isinf(from.outTangent) || std::isinf(to.inTangent)) return from.value;
    // Use the cubic Hermite curve, which goes through both points with their slopes. `t` is 0 at the first point and 1
    // at the second one.
    const float length = to.time - from.time;
    const float t = (time - from.time) / length;
    const float rest = 1 - t;
    return rest * rest * ((1 + 2 * t) * from.value + t * length * from.outTangent) +
           t * t * ((3 - 2 * t) * to.value - rest * length * to.inTangent);
}

}
