#pragma once

#include "screens/scene/map/GlobalMapUnitContext.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/VariableContext.h"

namespace vantrel {

/// The menu of a march on the map. It is opened with the march's marker and closes when the march disappears.
class GlobalMapUnitMenuContext : public PopupContext<GlobalMapUnitContext> {
    VANTREL_OBJECT(GlobalMapUnitMenuContext)
public:
    Child<VariableContext<GlobalMapUnitContext>> Marker;
    /// True if the player can see the troops. They are hidden in marches against the player.
    BoolProperty CanShowTroops;

    void OnShowTroops();
    /// Moves the camera to the target of the march.
    void OnShowTarget();
    /// Moves the camera to the place where the march has started. If another player has sent the march to this player,
    /// always moves the camera to the other player's base, even if the march is on its way home.
    void OnShowEnemy();
    void ClosePopup() override { CloseImmediately(); }

protected:
    bool NullableState() const override { return false; }
    void Set() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    const Action<> _onGone{this, &GlobalMapUnitMenuContext::ClosePopup};
};

}
