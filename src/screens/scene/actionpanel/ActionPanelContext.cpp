#include "screens/scene/actionpanel/ActionPanelContext.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(ActionPanelContext, RefreshableContext, "Assets.Mobile.ViewModel.MainScene.ActionPanel.ActionPanelContext",
    FIELD(Build), FIELD(Hero), FIELD(Research), FIELD(Training), FIELD(Tracking), FIELD(Army))

}
