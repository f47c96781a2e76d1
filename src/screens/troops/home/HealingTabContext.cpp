#include "screens/troops/home/HealingTabContext.h"

#include <algorithm>

#include "base/Register.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "model/army/HospitalCommands.h"
#include "model/army/HospitalWrapper.h"
#include "model/army/LossesType.h"
#include "model/army/Troops.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/UserTroopsData.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/TechnologyTypeId.h"
#include "model/economy/ShopWrapper.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SectorSettings.h"
#include "screens/boosts/BoostState.h"
#include "screens/forms/BuildingStates.h"
#include "screens/purchase/MiniBankHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(HealingGroupContext, Context, FIELD(TypeId), FIELD(Who), FIELD(State))
VANTREL_TYPE(HealingTabContext, HospitalTabContext,
    FIELD(HasQueue), FIELD(CanRaiseQueueLimit), FIELD(PriceHealing), FIELD(QueueTimeCurrent), FIELD(QueueTimeMax),
    FIELD(QueueProgress), FIELD(IsOverQueue), FIELD(IsHealingEnable), FIELD(CapacityCurrent), FIELD(CapacityTotal),
    FIELD(Groups), FIELD(Job), FIELD(CanGetTroops), FIELD(HealingImpossibleAlert), METHOD(OnButtonHealingClick),
    METHOD(OnButtonHealingTroopsEnd), METHOD(OnButtonMaxClick), METHOD(OnButtonTechClick))

static String FormatTime(TimeSpan time) { return FormatHelper::GetDateTimeString(time, DateFormatModes::ThreeValues); }

/// Shows a group of wounded troops in the hospital's queue: its troops, and whether it is waiting, being healed or
/// healed.
void HealingGroupContext::Set(const Ref<TroopsHealing>& group) {
    auto names = List<String>::New();
    for (const auto& [typeId, count] : group->Troops->CountByType)
        if (const auto type = StaticData::GetObjectType(typeId))
            names.Add(Format("{0} × {1}", FormatHelper::Amount(count), LocalizedText::TextOf(type->Name)));
    TypeId.Set(group->Troops->CountByType.Keys().FirstOrDefault());  // selects the picture
    Who.Set(String::Join(", ", names));

    // The remaining time is null until the hospital starts to heal this group.
    const auto remainingTime = group->ConstructionInfo ? group->ConstructionInfo->LeftTime() : std::nullopt;
    if (!remainingTime)
        State.SetLocalizedValue("forms-hospital-group-waiting");
    else
        State.SetLocalizedValue(*remainingTime > TimeSpan() ? "forms-hospital-group-healing"
                                                            : "forms-hospital-group-healed");
}

HealingTabContext::HealingTabContext() : HospitalTabContext(LossesType::Free) {}

bool HealingTabContext::CanHeal() { return Features()->Hospital->HealingEnabled; }

void HealingTabContext::Subscribe(const UserReadGuard& user) {
    HospitalTabContext::Subscribe(user);
    Subscriber.Enable(user.Troops().OnTroopsChanged);
    Subscriber.Enable(user.Sector().OnBuildingFinished);
}

/// Shows the wounded troops, the hospital's capacity and its queue. There is no queue if the server's settings disable
/// the healing.
void HealingTabContext::Refresh(const UserReadGuard& user) {
    HasQueue.Set(CanHeal());
    const auto technology =
        user.Technologies()[static_cast<int32_t>(TechnologyTypeId::TechIdHospitalHealingLimitQueue)];
    CanRaiseQueueLimit.Set(HasQueue && !(technology && technology->Level() == technology->MaxLevel()));
    const auto limit = user.Technologies().GetHospitalHealingQueueLimit();
    QueueTimeMax.Set(HasQueue && limit > TimeSpan() ? FormatTime(limit) : "");
    CapacityCurrent.Set(user.Hospital().GetFreeLossesPurePower());
    CapacityTotal.Set(user.Hospital().GetFreeLossesPowerLimit());
    ShowAlert(user);
    HospitalTabContext::Refresh(user);
    ShowHealing(user);
}

/// Explains why the player can't heal troops now: the player's level is too low for a hospital, the hospital isn't
/// built, or its queue is full. Shows nothing if the player can heal troops, or if the server has disabled healing.
void HealingTabContext::ShowAlert(const UserReadGuard& user) {
    constexpr int32_t HospitalTypeId = BuildingTypeId::BuildingIdHospital, FirstLevel = 1;
    const auto type = StaticData::GetObjectType(HospitalTypeId);
    const auto sale = type && type->SaleableInfo ? type->SaleableInfo->GetLevelInfo(FirstLevel) : nullptr;
    const auto hospital = user.Sector().GetBuildingByType(HospitalTypeId);
    if (!HasQueue)
        HealingImpossibleAlert.Set("");
    else if (sale && sale->RequiredUserLevel > user.Experience().Level())
        HealingImpossibleAlert.SetLocalizedValue("forms-hospital-healingTab-lockAlertText");
    else if (!hospital || !hospital->IsBuilt())
        HealingImpossibleAlert.SetLocalizedValue("forms-hospital-healingTab-buildingNotConstructedAlert");
    else if (user.Hospital().IsHealingQueueFull())
        HealingImpossibleAlert.SetLocalizedValue("forms-hospital-healingTab-queueFullAlert",
                                                 Features()->Hospital->MaxHealingQueueSize);
    else
        HealingImpossibleAlert.Set("");
}

/// Shows the groups in the hospital's queue. Only the first group is being healed. When it is healed, the player can
/// fetch the troops.
void HealingTabContext::ShowHealing(const UserReadGuard& user) {
    const auto& groups = user.Troops().Healing();
    const auto firstGroup = groups ? groups.FirstOrDefault() : nullptr;
    _healing.Set(user, firstGroup);
    Groups->Set(groups ? groups : List<Ref<TroopsHealing>>::New());
    if (firstGroup) NoLossesText.SetLocalizedValue("forms-hospital-noOthers");  // "No other wounded troops."
    const auto remainingTime =
        firstGroup && firstGroup->ConstructionInfo ? firstGroup->ConstructionInfo->LeftTime() : std::nullopt;
    const bool isRunning = remainingTime && *remainingTime > TimeSpan();
    CanGetTroops.Set(remainingTime && !isRunning);
    Job->Set(user, isRunning ? BoostState::ForHealing(firstGroup->Id) : nullptr);
}

/// When the healing has finished, shows that the player can collect the troops. Also updates the selection, because
/// more troops fit into the queue when it gets shorter.
void HealingTabContext::RefreshOnNormalized(const UserReadGuard& user) {
    HospitalTabContext::RefreshOnNormalized(user);
    const auto& group = _healing.Get(user);
    const auto remainingTime = group && group->ConstructionInfo ? group->ConstructionInfo->LeftTime() : std::nullopt;
    const bool isRunning = remainingTime && *remainingTime > TimeSpan();
    if (group && !CanGetTroops && !isRunning) ShowHealing(user);
    ShowSelection(user);
}

HospitalPrice HealingTabContext::GetPrice(const UserReadGuard& user, const Troops& troops) const {
    return CanHeal() ? HospitalPrice{.Sum = user.Shop().GetHealingPrice(troops, /*instant=*/true)} : HospitalPrice();
}

HospitalPrice HealingTabContext::GetRowPrice(const UserReadGuard& user, const Troops& troops) const {
    if (!CanHeal()) return {};
    return {.Sum = user.Shop().GetHealingPrice(troops, /*instant=*/false),
            .Time = user.Hospital().GetHealingTime(troops)};
}

/// Shows the price and the time for healing the selected troops. The total time of the healing queue is limited, so the
/// time for troops that are already in the queue counts too.
void HealingTabContext::ShowSelection(const UserReadGuard& user) {
    HospitalTabContext::ShowSelection(user);
    const auto troops = Selected();
    // Troops can be healed in two ways. `GetRowPrice` returns the price and the time for normal healing. `GetPrice`
    // returns the price for healing at once, which `HospitalTabContext` has already shown.
    const auto price = troops ? GetRowPrice(user, *troops) : HospitalPrice();
    PriceHealing->SetPrice(user, price.Sum);
    const auto limit = user.Technologies().GetHospitalHealingQueueLimit();
    const auto time = user.Hospital().GetHealingQueueTime() + price.Time;
    QueueTimeCurrent.Set(FormatTime(time));
    IsOverQueue.Set(time > limit);
    QueueProgress.Set(limit > TimeSpan() ? static_cast<float>(std::min(time.TotalSeconds() / limit.TotalSeconds(), 1.0))
                                         : 0);
    IsHealingEnable.Set(HasQueue && troops && !IsOverQueue && HealingImpossibleAlert.Value() == "");
}

/// Starts to heal the selected troops. If the player lacks resources, offers packs of resources first.
void HealingTabContext::OnButtonHealingClick() {
    const auto troops = Selected();
    if (!troops || !IsHealingEnable) return;
    const auto price = AppModel::ReadUser().Shop().GetHealingPrice(*troops, /*instant=*/false);
    const auto heal = DoLater(New<StartHealingCmd>(troops, /*instant=*/false), _onDone);
    if (!MiniBankHelper::TryOpenMissingResourcesPopup(price, MissingResourcesMode::ResourcesPacksOffers, heal)) heal();
}

void HealingTabContext::OnButtonHealingTroopsEnd() {
    if (CanGetTroops) Do(New<EndHealingCmd>(_healing));
}

void HealingTabContext::OnButtonMaxClick() {
    const auto user = AppModel::ReadUser();
    const auto freeTime = user.Technologies().GetHospitalHealingQueueLimit() - user.Hospital().GetHealingQueueTime();
    double freeSeconds = std::max(freeTime.TotalSeconds(), 0.0);
    for (int32_t i = 0; i < HospitalItems->Count(); ++i) {
        const auto row = (*HospitalItems)[i];
        const double secondsForOne = user.Hospital().GetHealingTime(*New<Troops>(row->TypeId(), 1)).TotalSeconds();
        const int32_t woundedCount = row->Quantity->MaxValue();
        const int32_t selectedCount = secondsForOne > 0
                                          ? std::min(static_cast<int32_t>(freeSeconds / secondsForOne), woundedCount)
                                          : woundedCount;
        row->Quantity->SetValue(selectedCount);
        freeSeconds -= selectedCount * secondsForOne;
    }
}

void HealingTabContext::OnButtonTechClick() {
    AppViewModel::Forms()->Open(
        New<TechInfoState>(static_cast<int32_t>(TechnologyTypeId::TechIdHospitalHealingLimitQueue),
                           /*openPreviousAfterResearch=*/false));
}

/// Heals the selected troops at once. The player pays gold for this. If the server has disabled healing, the troops
/// cost nothing.
void HealingTabContext::OnResurrectLosses() {
    if (!CanHeal()) return HospitalTabContext::OnResurrectLosses();
    const auto troops = AskForSelected();
    if (troops)
        Buy(GetPrice(AppModel::ReadUser(), *troops).Sum, New<StartHealingCmd>(troops, /*instant=*/true), _onDone);
}

}
