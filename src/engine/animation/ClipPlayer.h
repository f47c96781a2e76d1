#pragma once

#include "engine/animation/AnimatedValues.h"
#include "engine/animation/AnimationPlayer.h"

namespace vantrel {

/// Plays clips by name, one at a time. Use `Animator` if states decide which clip is played.
class ClipPlayer final : public AnimationPlayer {
    VANTREL_OBJECT(ClipPlayer)
public:
    List<Link<AnimationClip>> Clips = List<Link<AnimationClip>>::New();
    /// If true, the first clip starts each time the component is enabled.
    bool PlaysAtOnce = false;

    /// Returns the clip with this name. Returns null if it doesn't exist.
    Link<AnimationClip> Find(const String& clip) const;
    /// Plays the clip with this name. Returns false if it doesn't exist.
    bool Play(const String& clip, float fromSecond = 0);
    /// Stops the clip. The changed fields keep the values that they have at this moment.
    void Stop() { _current = nullptr; }
    bool IsPlaying() const noexcept { return static_cast<bool>(_current); }
    const Link<AnimationClip>& Current() const noexcept { return _current; }
    /// Returns the position in the current clip. Returns 0 if no clip is playing.
    float Seconds() const { return _current ? _current->SecondsAt(_playedTimes) : 0; }

private:
    void Advance(float seconds) override;
    void WhenEnabled() override;

    Link<AnimationClip> _current;
    float _playedTimes = 0;
    AnimatedValues _values;
};

}
