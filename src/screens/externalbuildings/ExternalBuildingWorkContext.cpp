/*
 * Supplies the progress display for outposts that are being built, upgraded, repaired or placed.
 * The virtual `Find` chooses the outpost: the base class looks it up by the stored type, the
 * builder row takes whichever one is in progress. Changes to the outposts lead to `Refresh`, which
 * turns the result of `Find` into a status and then either fills `Job` for timed work or the
 * pending properties for a paused construction. The builder row runs the same steps first and then
 * adds its name and type.
 */
#include "screens/externalbuildings/ExternalBuildingWorkContext.h"

#include <algorithm>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/GraphicsTypeInfo.h"
#include "model/economy/ExternalBuilding.h"
#include "model/economy/ExternalBuildingTypeIdExtensions.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "screens/boosts/BoostState.h"
#include "screens/boosts/BoostsHelper.h"
#include "screens/buildings/BuildingShopContext.h"
#include "screens/externalbuildings/ExternalBuildingsHelper.h"
#include "screens/forms/FeatureStates.h"
#include "screens/purchase/MiniBankHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(ExternalBuildingWorkContext, RefreshableContext, FIELD(Job), FIELD(IsPending), FIELD(PendingProgress))
VANTREL_TYPE(ActionPanelExternalBuildItemContext, ExternalBuildingWorkContext,
    FIELD(Name), FIELD(TypeId), METHOD(OnImageClick))

void ExternalBuildingWorkContext::Set(ExternalBuildingTypeId type) {
    // `Find` reads `_type` during a refresh, so store it before asking for one.
    _type = type;
    MarkAsDirty();
}

Ref<ExternalBuilding> ExternalBuildingWorkContext::Find(const UserReadGuard& user) const {
    return ExternalBuildingsHelper::FindBuilding(user, _type);
}

void ExternalBuildingWorkContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.ExternalBuildings().OnChanged);
}

/// Shows the running construction or repair. If the construction is paused, shows the progress that it had reached.
void ExternalBuildingWorkContext::Refresh(const UserReadGuard& user) {
    const auto building = Find(user);
    const auto status = ExternalBuildingsHelper::GetStatus(building);
    const bool isInterrupted = status.Status == BuildingStatus::Pending || status.Status == BuildingStatus::InStorage;
    // `GetStatus` also returns `InStorage` for a stored outpost with nothing left to build, so the
    // status alone doesn't prove a pause. `ConstructionLeftTime` does.
    IsPending.Set(building && building->ConstructionLeftTime && isInterrupted);
    if (IsPending) {
        // `Level` is the level already reached, so the remaining time belongs to the next one.
        // With 50 of 200 minutes left, the progress is 1 - 50 / 200 = 0.75. Without level data or
        // a duration, the remaining part counts as 1 and the progress is 0. The clamp keeps the
        // result at 0 if more time is left than the level takes.
        const auto nextLevel = building->Type()->GetLevelInfo(building->ConstructionInfo->Level + 1);
        const double minutes = nextLevel ? nextLevel->ConstructionMinutes : 0;
        const double remainingPart = minutes > 0 ? building->ConstructionLeftTime->TotalMinutes() / minutes : 1;
        PendingProgress.Set(static_cast<float>(std::clamp(1 - remainingPart, 0.0, 1.0)));
    }
    const bool hasRunningWork = status.HasKnownEnd;
    // `HasKnownEnd` is false for a null outpost, so `building->Id` is only read if there is one.
    Job->Set(user, hasRunningWork ? BoostState::ForExternalBuilding(building->Id) : nullptr);
}

Ref<ExternalBuilding> ActionPanelExternalBuildItemContext::Find(const UserReadGuard& user) const {
    // Skips outposts that are broken or being deployed, so the builder counts as idle during a
    // repair.
    return ExternalBuildingsHelper::FindBuildingInProgress(user);
}

void ActionPanelExternalBuildItemContext::Subscribe(const UserReadGuard& user) {
    ExternalBuildingWorkContext::Subscribe(user);
    // The text for an idle builder depends on the player's level, which the base subscription
    // doesn't cover.
    Subscriber.Enable(user.Experience().OnLevelChanged);
}

/// Shows the outpost that is under construction. If there is none, shows the builder's name. If the player's level is
/// too low for outposts, also shows the required level.
void ActionPanelExternalBuildItemContext::Refresh(const UserReadGuard& user) {
    ExternalBuildingWorkContext::Refresh(user);
    const auto building = Find(user);
    TypeId.Set(building ? static_cast<int32_t>(building->TypeId) : -1);
    if (!building) {
        const auto& levels = Features()->ExternalSlots->SlotUnlockLevels;
        // Without any unlock levels the requirement is 0, so the "later" text isn't used.
        const int32_t requiredLevel = levels.IsNullOrEmpty() ? 0 : levels.First();
        if (user.Experience().Level() >= requiredLevel)
            return void(Name.SetLocalizedValue("actionPanel-externalBuilder"));
        return void(Name.SetLocalizedValue("actionPanel-externalBuilderLater", requiredLevel));
    }
    const auto type = building->Type();
    const int32_t level = building->ConstructionInfo->Level;
    const auto name = LocalizedText::TextOf(type->Name);
    // Below level 1 the outpost is in its first construction and has no level to show yet.
    Name.Set(level < 1 ? name
                       : Localized("controls-actionPanel-developingItem-name", name, level, type->LevelsCount()));
}

/// Opens the outpost that is under construction. If there is none, opens the list of outposts that the player can
/// build.
void ActionPanelExternalBuildItemContext::OnImageClick() {
    // Searches again, because the construction may have ended since the last refresh.
    const auto building = Find(AppModel::ReadUser());
    if (building) return AppViewModel::Forms()->Open(New<ExternalBuildingFormState>(building->TypeId));
    BuildingShopContext::OpenOutposts();
}

}
