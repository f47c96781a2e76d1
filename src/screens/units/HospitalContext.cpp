/*
 * Fills the hospital form and its healing tab from the player's state. HospitalContext finds the
 * building, decides which tabs can be seen and keeps the open tab in the form state.
 * HealingTabContext adds queue time, capacity and a running healing to the rows, selection and
 * price that its base handles. Its Refresh stores the healing, the limits and the alert, then
 * calls the base, which runs the overridden ShowSelection and RefreshOnNormalized on them. The
 * button handlers act through commands and check the shown flags first where these matter.
 */
#include "screens/units/HospitalContext.h"

#include <algorithm>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/TechnologyTypeId.h"
#include "model/economy/BoostCommands.h"
#include "model/economy/BoostTypeId.h"
#include "model/economy/ShopWrapper.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/HospitalCommands.h"
#include "model/heroes/ResurrectionWrapper.h"
#include "model/map/TroopsWrapper.h"
#include "model/market/SubscriptionWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/quests/QuestState.h"
#include "model/quests/TournamentStatsType.h"
#include "model/sector/LossesType.h"
#include "model/sector/SectorWrapper.h"
#include "model/sector/Troops.h"
#include "model/sector/UserTroopsData.h"
#include "screens/purchase/MiniBankHelper.h"
#include "services/settings/FeatureSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/settings/features/SectorSettings.h"
#include "model/market/SubscriptionSettings.h"
#include "services/text/FormatHelper.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(HealingTabContext, HospitalTabContext, "Assets.Mobile.ViewModel.Vantrel.Controls.VantrelHospitalActionsContext",
    FIELD(PriceHealing), FIELD(QueueTimeCurrent), FIELD(QueueTimeMax), FIELD(QueueProgress), FIELD(IsOverQueue), FIELD(IsHealingEnable),
    FIELD(CapacityCurrent), FIELD(CapacityTotal), FIELD(HealingInProgress), FIELD(CanGetTroops), FIELD(ProgressHealing),
    FIELD(TimeHealingProgress), FIELD(HealingBoostPrice), FIELD(HealingImmpossibleAlert), METHOD(OnButtonHealingClick),
    METHOD(OnButtonHealingTroopsEnd), METHOD(OnHealingBoostClick), METHOD(OnButtonMaxClick), METHOD(OnButtonTechClick))
VANTREL_TYPE(HospitalContext, FormContextBase, "Assets.Mobile.ViewModel.Base.Forms.Hospital.HospitalFormContext",
    FIELD(BuildingInfo), FIELD(Healing), FIELD(Hospital), FIELD(MassacreLosses), FIELD(SubscriptionsLosses), FIELD(Tabs),
    FIELD(HealingVisibility), FIELD(MassacreVisibility), FIELD(SubscriptionsTabVisibility))

static String Tell(TimeSpan time) { return FormatHelper::GetDateTimeString(time, DateFormatModes::ThreeValues); }

HealingTabContext::HealingTabContext() : HospitalTabContext(HospitalTab::Heailing) {}

void HealingTabContext::Subscribe(const UserReadGuard& user) {
    HospitalTabContext::Subscribe(user);
    // A change of troops can start or end a healing, and a finished building can lift the alert,
    // so both need a refresh on top of what the base listens to.
    Subscriber.Enable(user.Troops().OnTroopsChanged);
    Subscriber.Enable(user.Sector().OnBuildingFinished);
}

void HealingTabContext::Refresh(const UserReadGuard& user) {
    const auto& healing = user.Troops().Healing();
    // Only the first healing is tracked. With none, the reference is set to null, which
    // RefreshOnNormalized takes as neither running nor ready.
    _healing.Set(user, healing ? healing.FirstOrDefault() : nullptr);
    QueueTimeMax.Set(Tell(user.Technologies().GetHospitalHealingQueueLimit()));
    CapacityCurrent.Set(user.Resurrection().GetFreeLossesPurePower());
    CapacityTotal.Set(user.Resurrection().GetFreeLossesPowerLimit());
    // Has to come before the base Refresh, whose call to ShowSelection reads the alert to decide
    // whether healing can start.
    ShowAlert(user);
    HospitalTabContext::Refresh(user);
}

// The checks go from the harder obstacle to the easier one. If level 1 of the building needs
// player level 10, a player at 8 gets the lock text, and one at 10 without a finished building
// gets the construction text. The result also counts as a condition in ShowSelection.
void HealingTabContext::ShowAlert(const UserReadGuard& user) {
    constexpr int32_t Hospital = BuildingTypeId::BuildingIdHospital;
    const auto type = StaticData::GetObjectType(Hospital);
    // Without a type or its sale data there is no level to compare, and only the building itself
    // is checked.
    const auto sale = type && type->SaleableInfo ? type->SaleableInfo->GetLevelInfo(1) : nullptr;
    if (sale && sale->RequiredUserLevel > user.Experience().Level())
        HealingImmpossibleAlert.SetLocalizedValue("forms-hospital-healingTab-lockAlertText");
    else if (const auto own = user.Sector().GetBuildingByType(Hospital, 0); own && own->IsBuilt())
        HealingImmpossibleAlert.Set("");
    else
        HealingImmpossibleAlert.SetLocalizedValue("forms-hospital-healingTab-buildingNotConstructedAlert");
}

void HealingTabContext::ShowSelection(const UserReadGuard& user) {
    HospitalTabContext::ShowSelection(user);
    const auto troops = Selected();
    // The tab has two prices for one selection: this one with false, and the base's Price with
    // true. The same flag is passed to StartHealingCmd, so each button must keep to its own value.
    const auto price = troops ? user.Shop().GetHealingPrice(*troops, false) : nullptr;
    PriceHealing->Set(price, {.Missing = price ? price - user.Resources().Raw() : nullptr});
    const auto time = troops ? user.Resurrection().GetHealingTime(*troops) : TimeSpan();
    const auto limit = user.Technologies().GetHospitalHealingQueueLimit();
    QueueTimeCurrent.Set(Tell(time));
    // A selection that takes exactly the limit still fits: with a limit of 3600 s, 3600 passes and
    // 3601 does not.
    IsOverQueue.Set(time > limit);
    // With a limit of 3600 s, 1800 s give 0.5, and 5400 s give 1.5, which is cut to 1. A limit of
    // zero gives 0 instead of a division by zero.
    QueueProgress.Set(limit > TimeSpan() ? static_cast<float>(std::min(time.TotalSeconds() / limit.TotalSeconds(), 1.0)) : 0);
    IsHealingEnable.Set(troops && !IsOverQueue && !HealingInProgress && !CanGetTroops && HealingImmpossibleAlert.Value() == "");
}

// Tells three states apart: no healing clears both flags, time left means in progress, and a
// healing with no time left or no construction info is ready to be collected.
void HealingTabContext::RefreshOnNormalized(const UserReadGuard& user) {
    HospitalTabContext::RefreshOnNormalized(user);
    const auto& healing = _healing.Get(user);
    const auto left = healing && healing->ConstructionInfo ? healing->ConstructionInfo->LeftTime() : std::nullopt;
    const bool isRunning = left && *left > TimeSpan();
    // Must be read before the next line overwrites it, or the change could not be noticed.
    const bool wasRunning = HealingInProgress;
    HealingInProgress.Set(isRunning);
    CanGetTroops.Set(healing && !isRunning);
    // IsHealingEnable depends on this flag, so it is worked out again when the flag flips, not on
    // each update.
    if (isRunning != wasRunning) ShowSelection(user);
    // Beyond this point the healing and its construction info are known to exist, since time left
    // was read from them. When nothing runs, the fields below keep their last values.
    if (!isRunning) return;
    // Progress comes in percent and is shown as a fraction: 45 becomes 0.45, and no value counts
    // as 0.
    ProgressHealing.Set(static_cast<float>(healing->ConstructionInfo->Progress().value_or(0)) / 100);
    TimeHealingProgress.Set(FormatHelper::GetDateTimeString(*left, DateFormatModes::Short));
    const auto price = user.Shop().GetInstantObjectPrice(BoostTypeId::InstantHospital, healing->Id);
    HealingBoostPrice.Set(price ? static_cast<int32_t>(price->GoldMoney) : 0);
}

void HealingTabContext::OnButtonHealingClick() {
    const auto troops = Selected();
    if (!troops || !IsHealingEnable) return;
    // Holds the troops picked at the click, so moving a slider while a popup is open does not
    // change what is sent.
    const Action<> heal = [troops] { New<StartHealingCmd>(troops, false)->BlockUi()->Execute(); };
    const auto price = AppModel::ReadUserOrUseCurrent().Shop().GetHealingPrice(*troops, false);
    // When a popup opens it is given the action; otherwise the action runs at once. It is never
    // both passed on and run here.
    if (!MiniBankHelper::TryOpenMissingResourcesPopup(price, MissingResourcesMode::ResourcesPacksOffers, heal)) heal();
}

void HealingTabContext::OnButtonHealingTroopsEnd() {
    if (CanGetTroops) New<EndHealingCmd>(_healing)->BlockUi()->Execute();
}

void HealingTabContext::OnHealingBoostClick() {
    if (!HealingInProgress) return;
    // Declared outside the block so that the read guard is released before the purchase is
    // validated and its callback can execute a command.
    Ref<Resources> price;
    int64_t id;
    {
        const auto user = AppModel::ReadUser();
        id = _healing.Get(user)->Id;
        price = user.Shop().GetInstantObjectPrice(BoostTypeId::InstantHospital, id);
    }
    MiniBankHelper::ValidatePurchase({.Price = price, .OnOkCallback = [id] { New<BuyTroopsHealingBoostCmd>(id)->BlockUi()->Execute(); }});
}

// Fills the sliders greedily in row order. With 100 s left, two troops of 30 s each are both
// taken, leaving 40 s; of five at 15 s two fit, leaving 10 s; one of 20 s gets 0. Earlier choices
// are overwritten.
void HealingTabContext::OnButtonMaxClick() {
    const auto user = AppModel::ReadUserOrUseCurrent();
    auto left = user.Technologies().GetHospitalHealingQueueLimit().TotalSeconds();
    for (int32_t i = 0; i < HospitalItems->Count(); ++i) {
        const auto row = (*HospitalItems)[i];
        // The time for a single troop is multiplied by the count below, which relies on healing
        // time growing evenly with the number.
        const double each = user.Resurrection().GetHealingTime(*New<Troops>(row->TypeId(), 1)).TotalSeconds();
        const int32_t most = row->Quantity->MaxValue();
        // The cast drops the fraction, so a troop that fits only in part is left out. Types that
        // heal in no time are taken whole, which also avoids dividing by zero.
        const int32_t fitting = each > 0 ? std::min(static_cast<int32_t>(left / each), most) : most;
        row->Quantity->SetValue(fitting);
        left -= fitting * each;
    }
}

// The queue limit is read from the player's technologies, so the button leads to the one behind
// it.
void HealingTabContext::OnButtonTechClick() {
    AppViewModel::Forms()->Open(FormType::TechInfoForm,
                                New<TechInfoState>(static_cast<int32_t>(TechnologyTypeId::TechIdHospitalHealingLimitQueue), false));
}

HospitalContext::HospitalContext()
    : Hospital(HospitalTab::Hospital), MassacreLosses(HospitalTab::MassacreLosses), SubscriptionsLosses(HospitalTab::SubscriptionsLosses) {
    // The order must agree with the values of HospitalTab, because Refresh casts the enum to a tab
    // index and OnTabChanged casts the index back.
    Tabs->InitWithTabs({BuildingInfo, Healing, Hospital, MassacreLosses, SubscriptionsLosses});
    // Each switch is written into the form state, so the next Refresh returns to the player's tab
    // and not to the one first asked for.
    Tabs->OnTabIndexChange.Subscribe(_onTabChanged);
}

void HospitalContext::Initialize(const UserReadGuard& user) {
    const auto state = NotEmptyState();
    // The building named by the state wins, then the main hospital, then the ordinary one. The
    // form cannot open without any of them, hence the exception.
    auto building = state->Building.Get(user);
    if (!building) building = user.Sector().GetBuildingByType(BuildingTypeId::BuildingIdMainHospital, 0);
    if (!building) building = user.Sector().GetBuildingByType(BuildingTypeId::BuildingIdHospital, 0);
    if (!building) throw NullReferenceException("Hospital so not found");
    TitleText.Set(LocalizedText::TextOf(building->Type()->Name));
    BuildingInfo->Set(UserRef(user, building));
    const auto& losses = user.Resurrection();
    const bool onlyPaid = losses.IsEmpty(LossesType::Free) && !losses.IsEmpty(LossesType::Paid);
    const bool canHeal = AppModel::Settings().Features()->Hospital->HealingEnabled;
    // Healing gives way to the Hospital tab when it is switched off or when only paid losses
    // exist. With no losses of either kind it stays. This is settled here because Refresh applies
    // TabToOpen as it stands.
    if (state->TabToOpen == HospitalTab::Heailing && (onlyPaid || !canHeal)) state->TabToOpen = HospitalTab::Hospital;
}

void HospitalContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Resurrection().OnLossesChanged);
    Subscriber.Enable(user.Subscriptions().OnChanged);
}

void HospitalContext::Refresh(const UserReadGuard& user) {
    const auto features = AppModel::Settings().Features();
    HealingVisibility.Set(features->Hospital->HealingEnabled);
    // The tab outlives the tournament while massacre losses remain, since they can still be taken
    // back then, without a price.
    MassacreVisibility.Set(user.GlobalEvents().GetFirstTournament(TournamentStatsType::TowerMassacre, true) ||
                           !user.Resurrection().IsEmpty(LossesType::Massacre));
    // An inactive subscription does not hide the tab; its list is merely empty, as GetLosses
    // returns null.
    SubscriptionsTabVisibility.Set(user.Subscriptions().ExposureEnabled && features->Subscriptions->Enabled);
    Tabs->SetTab(static_cast<int32_t>(NotEmptyState()->TabToOpen));
}

}
