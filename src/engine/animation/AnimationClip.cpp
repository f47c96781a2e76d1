#include "engine/animation/AnimationClip.h"

#include <algorithm>
#include <cmath>

#include "base/Register.h"
#include "engine/nodes/NodeEvent.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

VANTREL_TYPE(AnimationTrack, AnimationCurve, FIELD(Node), FIELD(Value), FIELD(Sprites))
VANTREL_TYPE(AnimationMark, Object, FIELD(At), FIELD(Call), FIELD(With))
VANTREL_TYPE(AnimationClip, EngineAsset,
    FIELD(Seconds),
    FIELD(IsLooped),
    FIELD(Tracks),
    FIELD(Marks))

Link<Sprite> AnimationTrack::SpriteAt(float seconds) const {
    const float number = EvaluateInSteps(seconds);
    return number >= 0 && number < static_cast<float>(Sprites.Count()) ? Sprites[static_cast<int32_t>(number)]
                                                                       : nullptr;
}

float AnimationClip::Length() const {
    float length = Seconds;
    for (const auto& track : Tracks) length = std::max(length, track->Duration());
    for (const auto& mark : Marks) length = std::max(length, mark->At);
    return length;
}

float AnimationClip::SecondsAt(float plays) const {
    return Length() * (IsLooped ? plays - std::floor(plays) : std::clamp(plays, 0.0f, 1.0f));
}

void AnimationClip::CallMarks(const SceneNode& node, float from, float to) const {
    const float length = Length();
    if (Marks.IsNullOrEmpty() || length <= 0 || to <= from) return;
    // During a long frame, a short clip can pass its marks very often. Call only those of the last two repetitions.
    const float lastRepetition = IsLooped ? std::ceil(to) - 1 : 0;
    // If the last frame has ended exactly at the end of a repetition, the marks at this end are still to be called.
    const float firstRepetition = IsLooped ? std::max({std::ceil(from) - 1, lastRepetition - 1, 0.0f}) : 0;
    for (float repetition = firstRepetition; repetition <= lastRepetition; ++repetition) {
        for (const auto& mark : List(Marks)) {
            const float time = repetition + mark->At / length;
            // A mark at exactly `to` is called next time, because the next call of this function begins at `to`. But a
            // clip that isn't looped ends at 1, and there is no next call. So a mark at its end is called now.
            const bool isAtEnd = !IsLooped && time >= 1;
            const bool isPassed = isAtEnd ? from < time && time <= to : from <= time && time < to;
            if (isPassed) SendText(node, mark->Call, mark->With);
        }
    }
}

}
