#include "screens/gems/GemsFormContext.h"

#include "base/Register.h"
#include "model/config/BuildingTypeId.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "screens/rules/QuestsUtils.h"

namespace vantrel {

VANTREL_TYPE(GemsFormContext, FormContextBase, "Assets.Mobile.ViewModel.Vantrel.Forms.Gems.VantrelGemsFormContext",
    FIELD(BuildingInfo), FIELD(GemsActivationControl), FIELD(GemsCraftingControl), FIELD(Tabs))

GemsFormContext::GemsFormContext() {
    Tabs->InitWithTabs({BuildingInfo, GemsActivationControl, GemsCraftingControl});
    Tabs->OnTabIndexChange.Subscribe(_onTabChanged);
    GemsActivationControl->ShowLab = GemsCraftingControl->ShowLab = {this, &GemsFormContext::ShowLab};
}

void GemsFormContext::Initialize(const UserReadGuard& user) {
    TitleText.SetLocalizedValue("forms-gems-formTitle");
    const auto lab = user.Sector().GetBuildingByType(BuildingTypeId::BuildingIdGemsLab, 0);
    if (!lab) throw NullReferenceException("Gems lab SceneObject not found");
    BuildingInfo->Set(UserRef(user, lab));
    if (QuestsUtils::TakeTargetBuilding(BuildingTypeId::BuildingIdGemsLab)) NotEmptyState()->TabToOpen = GemsTab::Info;
    Tabs->SetTab(static_cast<int32_t>(NotEmptyState()->TabToOpen));
}

void GemsFormContext::ShowLab() { Tabs->SetTab(static_cast<int32_t>(GemsTab::Info)); }

void GemsFormContext::OnTabChanged() {
    if (CurrentState && Tabs->Index() >= 0) CurrentState->TabToOpen = GemsTab{Tabs->Index()};
}

}
