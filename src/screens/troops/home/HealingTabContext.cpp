#include "screens/troops/home/HealingTabContext.h"

#include <algorithm>

#include "base/Register.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/TechnologyTypeId.h"
#include "model/economy/ShopWrapper.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/heroes/HospitalCommands.h"
#include "model/heroes/ResurrectionWrapper.h"
#include "model/map/TroopsWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/LossesType.h"
#include "model/sector/SectorWrapper.h"
#include "model/sector/Troops.h"
#include "model/sector/UserTroopsData.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "screens/boosts/BoostState.h"
#include "screens/forms/BuildingStates.h"
#include "screens/purchase/MiniBankHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(HealingGroupContext, Context, nullptr, FIELD(TypeId), FIELD(Who), FIELD(State))
VANTREL_TYPE(HealingTabContext, HospitalTabContext,
    "Assets.Mobile.ViewModel.Vantrel.Controls.VantrelHospitalActionsContext",
    FIELD(HasQueue), FIELD(PriceHealing), FIELD(QueueTimeCurrent), FIELD(QueueTimeMax), FIELD(QueueProgress),
    FIELD(IsOverQueue), FIELD(IsHealingEnable), FIELD(CapacityCurrent), FIELD(CapacityTotal), FIELD(Groups), FIELD(Job),
    FIELD(CanGetTroops), FIELD(HealingImmpossibleAlert), METHOD(OnButtonHealingClick), METHOD(OnButtonHealingTroopsEnd),
    METHOD(OnButtonMaxClick), METHOD(OnButtonTechClick))

static String FormatTime(TimeSpan time) { return FormatHelper::GetDateTimeString(time, DateFormatModes::ThreeValues); }

/// Shows a group of wounded troops in the hospital's queue.
void HealingGroupContext::Set(const Ref<TroopsHealing>& group) {
    const auto left = group->ConstructionInfo ? group->ConstructionInfo->LeftTime() : std::nullopt;
    auto who = List<String>::New();
    for (const auto& [typeId, count] : group->Troops->CountByType)
        if (const auto type = StaticData::GetObjectType(typeId))
            who.Add(Format("{0} {1}", FormatHelper::Amount(count), LocalizedText::TextOf(type->Name)));
    TypeId.Set(group->Troops->CountByType.Keys().FirstOrDefault());
    Who.Set(String::Join(", ", who));
    State.SetLocalizedValue(!left                 ? "forms-hospital-group-waiting"
                            : *left > TimeSpan() ? "forms-hospital-group-healing"
                                                  : "forms-hospital-group-healed");
}

HealingTabContext::HealingTabContext() : HospitalTabContext(LossesType::Free) {}

bool HealingTabContext::CanHeal() { return Features()->Hospital->HealingEnabled; }

void HealingTabContext::Subscribe(const UserReadGuard& user) {
    HospitalTabContext::Subscribe(user);
    Subscriber.Enable(user.Troops().OnTroopsChanged);
    Subscriber.Enable(user.Sector().OnBuildingFinished);
}

/// Shows the wounded troops, the hospital's capacity and its queue.
void HealingTabContext::Refresh(const UserReadGuard& user) {
    HasQueue.Set(CanHeal());
    const auto limit = user.Technologies().GetHospitalHealingQueueLimit();
    QueueTimeMax.Set(HasQueue && limit > TimeSpan() ? FormatTime(limit) : "");
    CapacityCurrent.Set(user.Resurrection().GetFreeLossesPurePower());
    CapacityTotal.Set(user.Resurrection().GetFreeLossesPowerLimit());
    ShowAlert(user);
    HospitalTabContext::Refresh(user);
    ShowHealing(user);
}

/// Explains why the player can't heal troops now, for example because the hospital isn't built.
void HealingTabContext::ShowAlert(const UserReadGuard& user) {
    constexpr int32_t Hospital = BuildingTypeId::BuildingIdHospital;
    const auto type = StaticData::GetObjectType(Hospital);
    const auto sale = type && type->SaleableInfo ? type->SaleableInfo->GetLevelInfo(1) : nullptr;
    const auto own = user.Sector().GetBuildingByType(Hospital, 0);
    if (!HasQueue)
        HealingImmpossibleAlert.Set("");
    else if (sale && sale->RequiredUserLevel > user.Experience().Level())
        HealingImmpossibleAlert.SetLocalizedValue("forms-hospital-healingTab-lockAlertText");
    else if (!own || !own->IsBuilt())
        HealingImmpossibleAlert.SetLocalizedValue("forms-hospital-healingTab-buildingNotConstructedAlert");
    else if (user.Resurrection().IsHealingQueueFull())
        HealingImmpossibleAlert.SetLocalizedValue("forms-hospital-healingTab-queueFullAlert",
                                                  Features()->Hospital->MaxHealingQueueSize);
    else
        HealingImmpossibleAlert.Set("");
}

/// Shows the groups in the hospital's queue, and whether the first is healed.
void HealingTabContext::ShowHealing(const UserReadGuard& user) {
    const auto& all = user.Troops().Healing();
    const auto healing = all ? all.FirstOrDefault() : nullptr;
    _healing.Set(user, healing);
    Groups->Set(all ? all : List<Ref<TroopsHealing>>::New());
    if (healing) NoLossesText.SetLocalizedValue("forms-hospital-noOthers");
    const auto left = healing && healing->ConstructionInfo ? healing->ConstructionInfo->LeftTime() : std::nullopt;
    const bool isRunning = left && *left > TimeSpan();
    CanGetTroops.Set(left && !isRunning);
    Job->Set(user, isRunning ? BoostState::ForHealing(healing->Id) : nullptr);
}

void HealingTabContext::RefreshOnNormalized(const UserReadGuard& user) {
    HospitalTabContext::RefreshOnNormalized(user);
    const auto& healing = _healing.Get(user);
    const auto left = healing && healing->ConstructionInfo ? healing->ConstructionInfo->LeftTime() : std::nullopt;
    if (healing && !CanGetTroops && !(left && *left > TimeSpan())) ShowHealing(user);  // the troops are healed
    ShowSelection(user);  // the queue has become shorter, so more troops fit
}

HospitalPrice HealingTabContext::GetPrice(const UserReadGuard& user, const Troops& troops) const {
    return CanHeal() ? HospitalPrice{.Sum = user.Shop().GetHealingPrice(troops, true)} : HospitalPrice();
}

HospitalPrice HealingTabContext::GetRowPrice(const UserReadGuard& user, const Troops& troops) const {
    if (!CanHeal()) return {};
    return {.Sum = user.Shop().GetHealingPrice(troops, false), .Time = user.Resurrection().GetHealingTime(troops)};
}

/// Shows the price and the time for healing the selected troops.
void HealingTabContext::ShowSelection(const UserReadGuard& user) {
    HospitalTabContext::ShowSelection(user);
    const auto troops = Selected();
    const auto price = troops ? GetRowPrice(user, *troops) : HospitalPrice();
    PriceHealing->SetPrice(user, price.Sum);
    const auto limit = user.Technologies().GetHospitalHealingQueueLimit();
    const auto time = user.Resurrection().GetHealingQueueTime() + price.Time;
    QueueTimeCurrent.Set(FormatTime(time));
    IsOverQueue.Set(time > limit);
    QueueProgress.Set(limit > TimeSpan() ? static_cast<float>(std::min(time.TotalSeconds() / limit.TotalSeconds(), 1.0))
                                         : 0);
    IsHealingEnable.Set(HasQueue && troops && !IsOverQueue && HealingImmpossibleAlert.Value() == "");
}

void HealingTabContext::OnButtonHealingClick() {
    const auto troops = Selected();
    if (!troops || !IsHealingEnable) return;
    const auto price = AppModel::ReadUserOrUseCurrent().Shop().GetHealingPrice(*troops, false);
    const auto heal = Agreed(New<StartHealingCmd>(troops, false), _onDone);
    if (!MiniBankHelper::TryOpenMissingResourcesPopup(price, MissingResourcesMode::ResourcesPacksOffers, heal)) heal();
}

void HealingTabContext::OnButtonHealingTroopsEnd() {
    if (CanGetTroops) Do(New<EndHealingCmd>(_healing));
}

/// Selects as many wounded troops as fit into the rest of the queue.
void HealingTabContext::OnButtonMaxClick() {
    const auto user = AppModel::ReadUserOrUseCurrent();
    const auto free = user.Technologies().GetHospitalHealingQueueLimit() - user.Resurrection().GetHealingQueueTime();
    double left = std::max(free.TotalSeconds(), 0.0);
    for (int32_t i = 0; i < HospitalItems->Count(); ++i) {
        const auto row = (*HospitalItems)[i];
        const double each = user.Resurrection().GetHealingTime(*New<Troops>(row->TypeId(), 1)).TotalSeconds();
        const int32_t most = row->Quantity->MaxValue();
        const int32_t fitting = each > 0 ? std::min(static_cast<int32_t>(left / each), most) : most;
        row->Quantity->SetValue(fitting);
        left -= fitting * each;
    }
}

void HealingTabContext::OnButtonTechClick() {
    AppViewModel::Forms()->Open(
        FormType::TechInfoForm,
        New<TechInfoState>(static_cast<int32_t>(TechnologyTypeId::TechIdHospitalHealingLimitQueue), false));
}

void HealingTabContext::OnRessurectLosses() {
    if (!CanHeal()) return HospitalTabContext::OnRessurectLosses();
    const auto troops = AskForSelected();
    if (troops)
        Buy(GetPrice(AppModel::ReadUserOrUseCurrent(), *troops).Sum, New<StartHealingCmd>(troops, true), _onDone);
}

}
