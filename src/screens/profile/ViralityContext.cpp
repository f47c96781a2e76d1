#include "screens/profile/ViralityContext.h"

#include "base/Register.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/SceneObjectType.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

VANTREL_TYPE(ViralityContext, FormContextBase, "Assets.Mobile.ViewModel.Base.Forms.Virality.ViralityContext",
             FIELD(BuildingInfo))

void ViralityContext::Initialize(const UserReadGuard& user) {
    const auto centre = user.Sector().GetBuildingByType(BuildingTypeId::BuildingIdLogisticsCenter, 0);
    if (!centre) return;
    TitleText.Set(LocalizedText::TextOf(centre->Type()->Name));
    BuildingInfo->Set(UserRef(user, centre));
}

}
