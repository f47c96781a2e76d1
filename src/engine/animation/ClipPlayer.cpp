#include "engine/animation/ClipPlayer.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(ClipPlayer, AnimationPlayer, FIELD(Clips), FIELD(PlaysAtOnce))

Link<AnimationClip> ClipPlayer::Find(const String& clip) const {
    for (const auto& each : Clips)
        if (each && each->Name() == clip) return each;
    return nullptr;
}

bool ClipPlayer::Play(const String& clip, float fromSecond) {
    const auto found = Find(clip);
    if (!found) return false;
    _current = found;
    const float length = found->Length();
    // 1 is the end of the clip. A clip without a length is over immediately.
    _playedTimes = length > 0 ? fromSecond / length : 1;
    return true;
}

void ClipPlayer::WhenEnabled() {
    AnimationPlayer::WhenEnabled();
    if (PlaysAtOnce && !Clips.IsNullOrEmpty() && Clips[0]) Play(Clips[0]->Name());
}

/// Advances the clip by the time since the last frame, and calls the methods at the marks that it has passed.
void ClipPlayer::Advance(float seconds) {
    const auto clip = _current;
    if (!clip) return;
    const float from = _playedTimes, length = clip->Length();
    _playedTimes = length > 0 ? from + seconds / length : 1;
    const float to = _playedTimes;
    // The clip has ended. Set `_current` to null before the marks are called, because their methods can start another
    // clip.
    if (!clip->IsLooped && to >= 1) _current = nullptr;
    _values.Add(*Node(), *clip, clip->SecondsAt(to), 1);
    _values.EndLayer();
    _values.Write();
    if (const auto node = Node()) clip->CallMarks(*node, from, to);
}

}
