#pragma once

#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class Animator;

struct AnimatorStateInfo {
    String Name;
    /// A hash of the names of the layer and the state. You can pass it to `Animator::Play`.
    int32_t Hash = 0;
    int32_t Layer = 0;
    /// The time in repetitions of the state. 1.5 is the middle of the second one.
    float NormalizedTime = 0;
    float Length = 0;  // in seconds
    bool IsLooped = false;
};

/// The base class for code that runs when a state of an animator starts, continues or ends. The animator calls these
/// functions after it has changed the animated values of the frame.
class StateBehaviour : public Object {
    VANTREL_OBJECT(StateBehaviour)
    virtual void OnEnter(Animator&, const AnimatorStateInfo&) {}
    /// Called in each frame, but not in the one in which the state begins.
    virtual void OnUpdate(Animator&, const AnimatorStateInfo&) {}
    virtual void OnExit(Animator&, const AnimatorStateInfo&) {}
};

}
