#pragma once

#include <array>

#include "screens/scene/actionpanel/ActionPanelArmy.h"
#include "screens/scene/actionpanel/ActionPanelHero.h"
#include "screens/scene/actionpanel/ActionPanelTracking.h"
#include "screens/scene/actionpanel/ActionPanelTraining.h"
#include "screens/scene/actionpanel/ActionPanelWorkers.h"
#include "screens/scene/navigation/AttackWarningContext.h"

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
    /// The warning of the next attack. While the panel is closed, it replaces the buttons of the jobs.
    Child<AttackWarningContext> Attack;
    /// True while a tab of the panel is open.
    WrapperProperty<bool> IsOpen;
    /// True if the player can start another construction, research or training.
    BoolProperty IsAnyoneFree;
    /// True if the panel has more buttons than are visible now.
    BoolProperty HasHiddenButtons;

    ActionPanelContext();

private:
    std::array<BaseActionPanelTabContext*, 5> Tabs() const;
    void HideJobsDuringAttack();
    void HideWarnedTime();
    void UpdateMoreButton();

    const Action<> _onAttack{this, &ActionPanelContext::HideJobsDuringAttack};
    const Action<> _onThreat{this, &ActionPanelContext::HideWarnedTime};
    const Action<> _onChange{this, &ActionPanelContext::UpdateMoreButton};
};

}
