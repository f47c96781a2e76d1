#include "screens/scene/actionpanel/ActionPanelContext.h"

#include <algorithm>

#include "base/Register.h"
#include "screens/scene/MainSceneManager.h"

namespace vantrel {

VANTREL_TYPE(ActionPanelContext, RefreshableContext,
    FIELD(Build), FIELD(Hero), FIELD(Research), FIELD(Training), FIELD(Tracking), FIELD(Army),
    FIELD(Attack), FIELD(IsOpen), FIELD(IsAnyoneFree), FIELD(HasHiddenButtons))

ActionPanelContext::ActionPanelContext()
    : IsOpen(MainSceneManager::Scene(), MainSceneManager::Scene()->IsActionPanelOpen) {
    Attack->IsShown.OnChange.Subscribe(_onAttack);
    Tracking->IsThreat.OnChange.Subscribe(_onThreat);
    IsOpen.OnChange.Subscribe(_onThreat);
    for (auto* tab : Tabs()) {
        tab->IsAnyoneFree.OnChange.Subscribe(_onChange);
        tab->IsShown.OnChange.Subscribe(_onChange);
    }
    UpdateMoreButton();
}

std::array<BaseActionPanelTabContext*, 5> ActionPanelContext::Tabs() const {
    return {&*Build, &*Research, &*Training, &*Tracking, &*Hero};
}

/// The button of the marches stays visible, because its badge counts the enemies that are coming.
void ActionPanelContext::HideJobsDuringAttack() {
    for (auto* tab : Tabs())
        if (tab != &*Tracking) tab->HidesJob.Set(Attack->IsShown);
}

/// While the warning of an attack is visible, the button of the marches is calm and doesn't repeat the time. An open
/// panel hides the warning.
void ActionPanelContext::HideWarnedTime() {
    Tracking->HidesTime.Set(Tracking->IsThreat && !IsOpen);
    Tracking->IsAlarming.Set(Tracking->IsThreat && IsOpen);
}

void ActionPanelContext::UpdateMoreButton() {
    IsAnyoneFree.Set(std::ranges::any_of(Tabs(), [](const auto* tab) { return tab->IsAnyoneFree.Value(); }));
    HasHiddenButtons.Set(!std::ranges::all_of(Tabs(), [](const auto* tab) { return tab->IsShown.Value(); }));
}

}
