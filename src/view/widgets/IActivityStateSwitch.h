#pragma once

#include "engine/nodes/Component.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

/// A component that can be enabled or disabled for the player, for example a button that becomes grey.
class IActivityStateSwitch : public Interface {
public:
    virtual bool IsActiveState() const = 0;
    virtual void SetActiveState() = 0;
    virtual void SetInactiveState() = 0;
    void SwitchState(bool active) { active ? SetActiveState() : SetInactiveState(); }
};

}
