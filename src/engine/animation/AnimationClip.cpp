#include "engine/animation/AnimationClip.h"

#include <algorithm>
#include <cmath>

#include "base/Register.h"
#include "engine/nodes/NodeEvent.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

VANTREL_TYPE(AnimationTrack, AnimationCurve, "Engine.AnimationTrack", FIELD(Node), FIELD(Value), FIELD(Sprites))
VANTREL_TYPE(AnimationMark, Object, "Engine.AnimationMark", FIELD(At), FIELD(Call), FIELD(With))
VANTREL_TYPE(AnimationClip, EngineAsset, "Engine.AnimationClip",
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
    const float last = IsLooped ? std::floor(to) : 0;
    for (float round = IsLooped ? std::max(std::floor(from), last - 1) : 0; round <= last; ++round) {
        for (const auto& mark : List(Marks)) {
            const float at = round + mark->At / length;
            // If a clip isn't repeated, a mark at its very end is called too.
            const bool isEnd = !IsLooped && at >= 1;
            if (isEnd ? from < at && at <= to : from <= at && at < to) SendText(node, mark->Call, mark->With);
        }
    }
}

}
