#pragma once

#include "screens/scene/map/GlobalMapUnitContext.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/VariableContext.h"

namespace vantrel {

/// A march on the map, which is opened with its marker and closes when that shows it no more.
class GlobalMapUnitMenuContext : public PopupContext<GlobalMapUnitContext> {
    VANTREL_OBJECT(GlobalMapUnitMenuContext)
public:
    Child<VariableContext<GlobalMapUnitContext>> Marker;
    /// Not of those that others send against the player.
    BoolProperty CanShowTroops;

    void OnShowTroops();
    /// To where it goes.
    void OnShowTarget();
    /// To the end of its way that isn't the player's.
    void OnShowEnemy();
    void ClosePopup() override { Close(true); }

protected:
    bool NullableState() const override { return false; }
    void Set() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    const Action<> _onGone{this, &GlobalMapUnitMenuContext::ClosePopup};
};

}
