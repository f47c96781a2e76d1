#include "screens/troops/home/HospitalContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/army/HospitalWrapper.h"
#include "model/army/LossesType.h"
#include "model/army/UserHospitalData.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/SceneObjectType.h"
#include "model/market/PromotionOfferSettings.h"
#include "model/market/SubscriptionSettings.h"
#include "model/market/SubscriptionWrapper.h"
#include "model/payments/PaymentsManager.h"
#include "model/payments/Products.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/quests/TournamentStatsType.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "screens/quests/QuestsUtils.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(HospitalContext, FormContextBase,
    FIELD(BuildingInfo), FIELD(Healing), FIELD(Hospital), FIELD(MassacreLosses), FIELD(SubscriptionsLosses),
    FIELD(Tabs), FIELD(MassacreVisibility), FIELD(SubscriptionsTabVisibility))

HospitalContext::HospitalContext() {
    Tabs->InitWithTabs({BuildingInfo, Healing, Hospital, MassacreLosses, SubscriptionsLosses});
    Tabs->OnTabIndexChange.Subscribe(_onTabChanged);
}

/// Returns true if the insurance of a subscription still has gold and covers the player's last losses.
static bool AreLastLossesInsured(const UserReadGuard& user) {
    const auto last = user.Hospital().GetResurrectionKitsByType(LossesType::Paid).FindMax(&ResurrectionKit::LossesDate);
    return last && last->IsPvP && user.Subscriptions().HasEnoughInsurance(1);
}

/// Selects the hospital building. Then selects the first of these tabs that applies:
/// - If a quest has led the player to the hospital: the tab where the player can upgrade the building.
/// - If all lost troops cost gold and no healed troops wait: the tab where the player pays gold.
/// - Otherwise: the tab that the caller has chosen.
void HospitalContext::Initialize(const UserReadGuard& user) {
    const auto state = NotEmptyState();
    // The game has two types of hospital. Unless the caller has chosen a building, the main hospital comes first.
    auto building = state->Building.Get(user);
    if (!building) building = user.Sector().GetBuildingByType(BuildingTypeId::BuildingIdMainHospital);
    if (!building) building = user.Sector().GetBuildingByType(BuildingTypeId::BuildingIdHospital);
    if (!building) throw NullReferenceException("Hospital so not found");
    TitleText.Set(LocalizedText::TextOf(building->Type()->Name));
    BuildingInfo->Set(UserRef(user, building));
    const auto& losses = user.Hospital();
    const bool hasOnlyPaidLosses = losses.IsEmpty(LossesType::Free) && !losses.IsEmpty(LossesType::Paid);
    const bool hasComeFromQuest = QuestsUtils::TakeTargetBuilding(BuildingTypeId::BuildingIdHospital);
    if (hasComeFromQuest)
        state->TabToOpen = HospitalTab::BuildingInfo;
    else if (state->TabToOpen == HospitalTab::Healing && hasOnlyPaidLosses && !losses.GetHealedGroup())
        state->TabToOpen = HospitalTab::Hospital;
    // Don't let the player pay gold for troops that the insurance covers.
    if (state->TabToOpen == HospitalTab::Hospital && AreLastLossesInsured(user))
        state->TabToOpen = HospitalTab::SubscriptionsLosses;
}

void HospitalContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Hospital().OnLossesChanged);
    Subscriber.Enable(user.Subscriptions().OnChanged);
    Subscriber.Enable(user.Quests().StatesChanged);
    Subscriber.EnableOnNormalized(user);
}

void HospitalContext::Refresh(const UserReadGuard& user) {
    const auto subscriptions = AppModel::Payments().GetSortedSubscriptions();
    SubscriptionsTabVisibility.Set(user.Subscriptions().ExposureEnabled && !subscriptions.IsNullOrEmpty() &&
                                   Features()->Subscriptions->Enabled &&
                                   (!Features()->PromotionOffers->HideOffers || user.Subscriptions().IsActive()));
    Tabs->SetTab(NotEmptyState()->TabToOpen);
    RefreshOnNormalized(user);
}

void HospitalContext::RefreshOnNormalized(const UserReadGuard& user) {
    MassacreVisibility.Set(
        user.GlobalEvents().GetFirstTournament(TournamentStatsType::TowerMassacre, /*onlyRunning=*/true) ||
        !user.Hospital().IsEmpty(LossesType::Massacre));
    if (NotEmptyState()->TabToOpen == HospitalTab::MassacreLosses && !MassacreVisibility)
        AppViewModel::Forms()->CloseForm(FormType::HospitalForm);
}

}
