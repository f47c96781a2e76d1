#pragma once

#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class Animator;

struct AnimatorStateInfo {
    String Name;
    /// Of layer and name, the same in all runs: for `Animator::Play`.
    int32_t Hash = 0;
    int32_t Layer = 0;
    /// How often it has played through: 1.5 is the middle of the second time.
    float NormalizedTime = 0;
    float Length = 0;  // seconds
    bool IsLooped = false;
};

/// Something that goes along with a state of an animator. All three come after the frame's animations.
class StateBehaviour : public Object {
    VANTREL_OBJECT(StateBehaviour)
    virtual void OnEnter(Animator&, const AnimatorStateInfo&) {}
    /// In each frame after that in which it was entered.
    virtual void OnUpdate(Animator&, const AnimatorStateInfo&) {}
    virtual void OnExit(Animator&, const AnimatorStateInfo&) {}
};

}
