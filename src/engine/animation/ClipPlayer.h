#pragma once

#include "engine/animation/AnimatedValues.h"
#include "engine/animation/AnimationPlayer.h"

namespace vantrel {

/// Plays clips by name, one at a time, without states.
class ClipPlayer final : public AnimationPlayer {
    VANTREL_OBJECT(ClipPlayer)
public:
    List<Link<AnimationClip>> Clips = List<Link<AnimationClip>>::New();
    /// The first clip, whenever it is switched on.
    bool PlaysAtOnce = false;

    /// Absent when there is none.
    Link<AnimationClip> Find(const String& clip) const;
    /// False when there is no such clip.
    bool Play(const String& clip, float fromSecond = 0);
    /// All stays as it is.
    void Stop() { _current = nullptr; }
    bool IsPlaying() const noexcept { return static_cast<bool>(_current); }
    const Link<AnimationClip>& Current() const noexcept { return _current; }
    /// Of the current clip; 0 without.
    float Seconds() const { return _current ? _current->SecondsAt(_plays) : 0; }

private:
    void Advance(float seconds) override;
    void WhenEnabled() override;

    Link<AnimationClip> _current;
    float _plays = 0;
    AnimatedValues _values;
};

}
