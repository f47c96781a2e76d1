#include "screens/scene/sectorview/SectorBuildingControl.h"

#include "base/Register.h"
#include "engine/animation/Animator.h"
#include "engine/nodes/SceneNode.h"
#include "view/fx/AnimationStates.h"

namespace vantrel {

VANTREL_TYPE(BuildingLook, Object, FIELD(Node), FIELD(Level), FIELD(State))
VANTREL_TYPE(SectorBuildingControl, Component, FIELD(Looks), FIELD(Details))

void SectorBuildingControl::WhenCreated() {
    for (const auto& look : Looks)
        if (look->Node) look->Node->SetActive(false);
}

/// Returns the building's look for this level and state, or null if there is none. A look applies from its own `Level`
/// on, until the next look of the same state replaces it.
Link<SceneNode> SectorBuildingControl::GetNode(int32_t level, BuildingState state) const {
    Ref<BuildingLook> best;
    for (const auto& look : Looks)
        if (look->State == state && level >= look->Level && (!best || look->Level > best->Level)) best = look;
    return best ? best->Node : nullptr;
}

/// Shows the building with this level and in this state. If the building already has the right look, only the animation
/// of this look may change.
void SectorBuildingControl::Set(int32_t level, BuildingState state) {
    const bool isOtherState = state != _state;
    if (!isOtherState && level == _level) return;
    _level = level;
    _state = state;
    if (isOtherState) OnBuildingStateChanged.Raise(state);
    const auto look = GetNode(level, state);
    if (look != _look) return Show(look);
    if (_animation) _animation->SetState(_state);
}

/// Replaces the visible look of the building, and forwards taps on the new one. Null hides the building.
void SectorBuildingControl::Show(const Link<SceneNode>& look) {
    if (_look) _look->SetActive(false);
    if (_click) _click->Clicked.Unsubscribe(_onClick);
    _look = look;
    _click = look ? look->Get<IClickHandler>() : nullptr;
    _animation = look ? look->Get<IBuildingAnimationStateSetter>() : nullptr;
    if (look) look->SetActive(true);
    if (_click) _click->Clicked.Subscribe(_onClick);
    if (_animation) _animation->SetState(_state);
}

void SectorBuildingControl::EnableAnimation(bool value) {
    for (const auto& animator : Node()->GetAllBelow<Animator>(/*alsoInactive=*/true)) animator->SetEnabled(value);
    for (const auto& other : Node()->GetAllBelow<IAnimatorControl>(/*alsoInactive=*/true))
        other->SetEnabledAnimationControl(value);
}

}
