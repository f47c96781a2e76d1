/*
 * Decides whether certain screens may open, and tells the player what is missing if they may not.
 * `Subscribe` registers `ValidateFormOpening` with `FormManager`, and this function picks the
 * check for each type of screen. `CheckCanOpenRadar`, `IsBankCanBeShown` and
 * `ValidateBuildingExistence` can show a message, a question or a screen before they return false,
 * so don't use them as silent queries.
 */
#include "screens/forms/FormsHelper.h"

#include "core/AppModel.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/StaticData.h"
#include "model/payments/PaymentsManager.h"
#include "model/payments/Products.h"
#include "model/player/Buyable.h"
#include "model/player/BuyingWrapper.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "screens/controls/ShowMessage.h"
#include "screens/features/FeaturesAggregatorContext.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/FormOpener.h"
#include "services/text/Localized.h"
#include "view/shell/FormManager.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/Ask.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

static constexpr int32_t RadarId = BuildingTypeId::BuildingIdIndustrialRadar;

bool FormsHelper::HasRadar(const UserReadGuard& user) {
    // The minimum level 0 means that a radar counts even before `IsBuilt` is true for it.
    // `ValidateBuildingExistence` is stricter.
    return user.Sector().GetBuildingByType(RadarId, /*minLevel=*/0) != nullptr;
}

bool FormsHelper::CheckCanOpenEventForm(const UserReadGuard& user) {
    // The level limit is inclusive: with a limit of 10, a player of level 10 passes. The player
    // also needs a position on the map.
    return user.Experience().Level() >= Features()->GlobalEventsRangeLevel && HasRadar(user) && user.MapPos();
}

// `CheckCanOpenRadar` passes this function to `Ask` as a callback, so it takes no guard and reads
// the player's state anew.
void FormsHelper::OpenShopForRadar() {
    const auto state = New<BuildingShopState>();
    state->PriorityBuildingId = RadarId;
    state->SlotId = AppModel::ReadUser().Sector().GetTargetSlot(RadarId);
    AppViewModel::Forms()->Open(state);
}

bool FormsHelper::CanBuildRadar(const UserReadGuard& user) {
    const auto radar = user.Buying().GetBuyingObject(StaticData::GetObjectType(RadarId));
    // `radar` is null if there is no matching object to buy, and this counts as not buildable.
    return radar && !radar->Buyable().IsLocked();
}

bool FormsHelper::CheckCanOpenRadar(const UserReadGuard& user) {
    if (HasRadar(user)) return true;
    // Offer the way to the shop only if the radar isn't locked there. Otherwise, a plain message
    // is enough.
    if (!CanBuildRadar(user)) {
        ShowMessage("forms-radar-openRadarMissingError");
        return false;
    }
    Ask(Suggestion(Localized("forms-radar-openRadarMissingError"),
                   Localized("forms-radar-radarMissingGoToBuildingShop")),
        &OpenShopForRadar);
    // The result is false even if the player agrees, because opening the shop doesn't provide a
    // radar yet.
    return false;
}

bool FormsHelper::IsBankCanBeShown(const UserReadGuard& user) {
    const auto current = AppViewModel::Forms()->CurrentForm();
    // An open shop blocks a second one without a message. This is why `OpenBank` closes the shop
    // before it opens it again.
    if (current && current->Type() == FormType::BankForm) return false;
    const auto products = AppModel::Payments().GetVisibleProducts(user);
    // Products without gold don't count. If `GoldMoney` is 0 for all visible products, the player
    // gets the message below.
    if (products && products.Any([](const auto& product) { return product->GoldMoney > 0; })) return true;
    ShowMessage("forms-bank-notAvailable");
    return false;
}

/// Some servers have two types of hospital, which share a screen. The player needs only one of them.
bool FormsHelper::ValidateBuildingExistence(int32_t buildingTypeId) {
    const auto user = AppModel::ReadUser();
    const auto isBuilt = [&](int32_t typeId) {
        const auto building = user.Sector().GetBuildingByType(typeId, /*minLevel=*/0);
        return building && building->IsBuilt();
    };
    // The replacement works in one direction only: the main hospital satisfies a request for
    // `BuildingIdHospital`, but not the reverse.
    const bool isHospital = buildingTypeId == BuildingTypeId::BuildingIdHospital;
    if (isBuilt(buildingTypeId) || (isHospital && isBuilt(BuildingTypeId::BuildingIdMainHospital))) return true;
    // Some configurations don't contain all buildings. `type` is null if this building is missing, and no screen opens.
    if (const auto type = StaticData::GetObjectType(buildingTypeId)) FormManagerExtensions::OpenObjectInfo(type);
    return false;
}

/// Checks if the player can open a screen. `FormManager` calls this function before it opens a screen. If the player
/// lacks something, for example the building to which the screen belongs, shows what is missing and returns false.
static bool ValidateFormOpening(FormType type, const Ref<FormNavigationState>&) {
    switch (type) {
    case FormType::BankForm: return FormsHelper::IsBankCanBeShown(AppModel::ReadUser());
    case FormType::RadarForm: return FormsHelper::CheckCanOpenRadar(AppModel::ReadUser());
    case FormType::ScientificCenterForm:
        return FormsHelper::ValidateBuildingExistence(BuildingTypeId::BuildingIdResearchCenter);
    case FormType::BunkerForm: return FormsHelper::ValidateBuildingExistence(BuildingTypeId::BuildingIdBunker);
    case FormType::HospitalForm: return FormsHelper::ValidateBuildingExistence(BuildingTypeId::BuildingIdHospital);
    case FormType::GemsForm: return FormsHelper::ValidateBuildingExistence(BuildingTypeId::BuildingIdGemsLab);
    case FormType::TournamentSelectorForm: {
        const auto user = AppModel::ReadUser();
        // This check shows nothing itself, so the explanation follows here.
        if (FormsHelper::CheckCanOpenEventForm(user)) return true;
        FeatureItemContext::Explain(FeatureTypes::TemporaryEvents);
        return false;
    }
    // Other screens open unchecked here, including `EmbassyForm`. Code that opens them must check
    // the building itself, for example with `OpenIfBuilt`.
    default: return true;
    }
}

void OpenFormValidator::Subscribe() { FormManager::SetOpeningValidator(&ValidateFormOpening); }

}
