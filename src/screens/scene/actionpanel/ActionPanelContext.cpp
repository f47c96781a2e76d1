#include "screens/scene/actionpanel/ActionPanelContext.h"

#include "base/Register.h"
#include "screens/scene/MainSceneManager.h"

namespace vantrel {

VANTREL_TYPE(ActionPanelContext, RefreshableContext, "Assets.Mobile.ViewModel.MainScene.ActionPanel.ActionPanelContext",
    FIELD(Build), FIELD(Hero), FIELD(Research), FIELD(Training), FIELD(Tracking), FIELD(Army),
    FIELD(IsOpen), FIELD(IsAnyoneFree))

ActionPanelContext::ActionPanelContext()
    : IsOpen(MainSceneManager::Scene(), MainSceneManager::Scene()->IsActionPanelOpen) {
    for (auto* isFree : {&Build->IsAnyoneFree, &Research->IsAnyoneFree, &Training->IsAnyoneFree})
        isFree->OnChange.Subscribe(_onChange);
}

void ActionPanelContext::ShowWhetherAnyoneIsFree() {
    IsAnyoneFree.Set(Build->IsAnyoneFree || Research->IsAnyoneFree || Training->IsAnyoneFree);
}

}
