#include "screens/gems/GemsFormContext.h"

#include "base/Register.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/player/Buyable.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "screens/quests/QuestsUtils.h"
#include "services/text/Localized.h"

namespace vantrel {

VANTREL_TYPE(GemsFormContext, FormContextBase,
    FIELD(BuildingInfo), FIELD(GemsActivationControl), FIELD(GemsCraftingControl), FIELD(Tabs), FIELD(GemLabLockedInfo))

GemsFormContext::GemsFormContext() {
    Tabs->InitWithTabs({BuildingInfo, GemsActivationControl, GemsCraftingControl});
    Tabs->OnTabIndexChange.Subscribe(_onTabChanged);
    GemsActivationControl->ShowLab = GemsCraftingControl->ShowLab = {this, &GemsFormContext::ShowLab};
}

void GemsFormContext::Initialize(const UserReadGuard& user) {
    TitleText.SetLocalizedValue("forms-gems-formTitle");
    const auto lab = user.Sector().GetBuildingByType(BuildingTypeId::BuildingIdGemsLab);
    if (!lab) throw NullReferenceException("Gems lab SceneObject not found");
    BuildingInfo->Set(UserRef(user, lab));
    if (QuestsUtils::TakeTargetBuilding(BuildingTypeId::BuildingIdGemsLab)) NotEmptyState()->TabToOpen = GemsTab::Info;
    Tabs->SetTab(NotEmptyState()->TabToOpen);
}

void GemsFormContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Sector().OnBuildingFinished);
    Subscriber.Enable(user.Experience().OnLevelChanged);
}

/// Returns a text that explains why the player can't upgrade the gem lab yet: its next level requires a higher player
/// level. The text promises stronger gems. So returns "" if the lab can't make any, and also if the player can upgrade
/// the lab or if it has its highest level.
static String GetRequiredLevelText(const UserReadGuard& user) {
    constexpr int32_t UnderConstruction = 0;  // the level of a building until it is finished
    const auto lab = user.Sector().GetBuildingByType(BuildingTypeId::BuildingIdGemsLab, UnderConstruction);
    const auto nextLevel = lab ? lab->SaleableInfo() : nullptr;
    const bool isLocked = nextLevel && nextLevel->RequiredUserLevel && lab->Buyable().IsLocked();
    const auto levels = isLocked ? lab->Type()->BuildingInfo->LevelInfos : nullptr;
    const bool canCraft = levels && levels.Any([](const auto& level) { return level->GemCraftLevelLimit > 0; });
    return canCraft ? Localized("forms-gems-gemLabLocked", *nextLevel->RequiredUserLevel) : String("");
}

void GemsFormContext::Refresh(const UserReadGuard& user) { GemLabLockedInfo.Set(GetRequiredLevelText(user)); }

void GemsFormContext::ShowLab() { Tabs->SetTab(GemsTab::Info); }

void GemsFormContext::OnTabChanged() {
    if (CurrentState && Tabs->Index() >= 0) CurrentState->TabToOpen = GemsTab{Tabs->Index()};
}

}
