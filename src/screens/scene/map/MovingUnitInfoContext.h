#pragma once

#include "screens/controls/UserNoteContext.h"
#include "screens/scene/map/GlobalMapUnitContext.h"
#include "viewmodel/VariableContext.h"

namespace vantrel {

/// Whose march it is that the player has tapped, and where it goes. It closes when the march is gone.
class MovingUnitInfoContext : public SimpleContext {
    VANTREL_OBJECT(MovingUnitInfoContext)
public:
    /// Its marker, after which the map looks.
    Child<VariableContext<GlobalMapUnitContext>> UnitData;
    BoolProperty ShowUnitInfo;
    Child<UserNoteContext> User;
    StringProperty MovingTo;

    void Show(const Ref<GlobalMapUnitContext>& marker);
    void Hide();

    void OnShowTarget();
    void OnShowEnemy();
    void OnShowMenu();

private:
    const Action<> _onGone{this, &MovingUnitInfoContext::Hide};
};

}
