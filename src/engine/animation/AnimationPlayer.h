#pragma once

#include "engine/nodes/Component.h"

namespace vantrel {

/// The base class of components that play clips. They advance in each frame after the routines and before
/// `EachFrameLate`.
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
