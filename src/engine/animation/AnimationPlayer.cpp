/*
 * Advances the enabled players at the Animations point of each frame, all by the same DeltaTime.
 */
#include "engine/animation/AnimationPlayer.h"

#include "base/Register.h"
#include "core/TimeCore.h"
#include "engine/FrameStep.h"
#include "engine/nodes/ActiveComponents.h"

namespace vantrel {

VANTREL_TYPE(AnimationPlayer, Component)

static ActiveComponents<AnimationPlayer>& Players() {
    // Never destroyed, so players can still remove themselves while the program exits.
    static auto& players = *new ActiveComponents<AnimationPlayer>();
    return players;
}

void AnimationPlayer::AdvanceAll() {
    const float seconds = EngineFrame::Current().DeltaTime;
    Players().Each("Animation", [seconds](AnimationPlayer& player) { player.Advance(seconds); });
}

VANTREL_FRAME_STEP(Animations, &AnimationPlayer::AdvanceAll)
VANTREL_FRAME_STEP(Reset, [] { Players() = {}; })

void AnimationPlayer::WhenEnabled() { Players().Add(this); }
// Leaving the list stops AdvanceAll() from reaching this player.
void AnimationPlayer::WhenDisabled() { Players().Remove(this); }

}
