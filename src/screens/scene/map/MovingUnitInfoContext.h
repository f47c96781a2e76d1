#pragma once

#include "screens/controls/UserNoteContext.h"
#include "screens/scene/map/GlobalMapUnitContext.h"
#include "viewmodel/VariableContext.h"

namespace vantrel {

/// Shows the owner and the target of the march that the player has tapped. Closes when the march disappears.
class MovingUnitInfoContext : public Context {
    VANTREL_OBJECT(MovingUnitInfoContext)
public:
    /// The marker of the march. The camera follows it.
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
