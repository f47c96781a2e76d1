#pragma once

#include "engine/nodes/Component.h"

namespace vantrel {

/// The base class of components that play clips. In each frame, the clips advance after `EachFrame` and before
/// `EachFrameLate`. So `EachFrameLate` can use or replace the animated values.
class AnimationPlayer : public Component {
    VANTREL_OBJECT(AnimationPlayer)
public:
    static void AdvanceAll();

protected:
    virtual void Advance(float seconds) = 0;
    void WhenEnabled() override;
    void WhenDisabled() override;
};

}
