#pragma once

#include "engine/nodes/Component.h"

namespace vantrel {

/// Base of the components that play clips, after the routines of each frame and before the late updates.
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
