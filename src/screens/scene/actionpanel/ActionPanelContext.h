#pragma once

#include "screens/scene/actionpanel/ActionPanelArmy.h"
#include "screens/scene/actionpanel/ActionPanelHero.h"
#include "screens/scene/actionpanel/ActionPanelTracking.h"
#include "screens/scene/actionpanel/ActionPanelTraining.h"
#include "screens/scene/actionpanel/ActionPanelWorkers.h"

namespace vantrel {

/// The action panel in the main scene. It lists all running activities of the player, such as constructions and
/// marches. Each type has its own tab.
class ActionPanelContext : public RefreshableContext {
    VANTREL_OBJECT(ActionPanelContext)
public:
    Child<ActionPanelBuildContext> Build;
    Child<ActionPanelHeroContext> Hero;
    Child<ActionPanelResearchContext> Research;
    Child<ActionPanelTrainingContext> Training;
    Child<ActionPanelTrackingContext> Tracking;
    Child<ActionPanelArmyContext> Army;
    /// True while a tab of the panel is open.
    WrapperProperty<bool> IsOpen;
    /// True if the player can start another construction, research or training.
    BoolProperty IsAnyoneFree;

    ActionPanelContext();

private:
    void ShowWhetherAnyoneIsFree();

    const Action<> _onChange{this, &ActionPanelContext::ShowWhetherAnyoneIsFree};
};

}
