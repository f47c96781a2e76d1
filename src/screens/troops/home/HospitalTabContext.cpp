#include "screens/troops/home/HospitalTabContext.h"

#include <algorithm>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/army/HospitalCommands.h"
#include "model/army/HospitalWrapper.h"
#include "model/army/LossesType.h"
#include "model/army/Troops.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/army/TroopsWrapper.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/StaticHospitalData.h"
#include "model/economy/FutureCityIds.h"
#include "model/economy/FutureCityWrapper.h"
#include "model/economy/ShopWrapper.h"
#include "model/market/SubscriptionWrapper.h"
#include "model/market/UserPromotionOffer.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/quests/QuestState.h"
#include "model/quests/TournamentStatsType.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/BankStates.h"
#include "screens/forms/PurchaseStates.h"
#include "screens/forms/TroopsStates.h"
#include "screens/troops/TroopsHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/FormNavigation.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(HospitalListItemContext, Context,
    FIELD(CurrentId), FIELD(UnitTitle), FIELD(RankInfoContext), FIELD(BattleParameter), FIELD(IsStrategist),
    FIELD(IsFutureTroop), FIELD(IsFree), FIELD(Quantity), FIELD(ResourcesPriceInit), FIELD(RealPrice),
    FIELD(HealingTime), METHOD(OnOpenUnitInfo), METHOD(OnButtonRemoveUnit))
VANTREL_TYPE(HospitalTabContext, RefreshableContext,
    FIELD(HospitalItems), FIELD(FirstBlockTitle), FIELD(IsEmpty), FIELD(SelectedAll), FIELD(HasSelection),
    FIELD(CanHealTroops), FIELD(IsPaid), FIELD(SapphireAmount), FIELD(SapphireAmountTotal), FIELD(NoLossesText),
    FIELD(Time), FIELD(Discount), METHOD(OnSelectAllClick), METHOD(OnResurrectLosses))
VANTREL_TYPE(MassacreHospitalTabContext, HospitalTabContext)
VANTREL_TYPE(SubscriptionsLossesHospitalTabContext, HospitalTabContext,
    FIELD(InsuranceBonusProgress), FIELD(HasSubscription), METHOD(OpenSubscription))

int32_t HospitalListItemContext::KeyOf(const Params& params) { return params.UnitType->Id; }

/// Shows how many troops of one type the player has lost, and what it costs to get them back.
void HospitalListItemContext::Set(const UserReadGuard& user, const Params& params) {
    const auto& type = params.UnitType;
    _params = params;
    // Don't report a changed selection for each row. The tab updates the selection itself after it has filled the list.
    _params.SelectedQuantityChanged = nullptr;
    CurrentId.Set(type->Id);
    UnitTitle.Set(TroopsHelper::GetTroopNameString(user, *type));
    BattleParameter.Set(ToInt64(user.Troops().GetTroopPower(*type)));
    IsStrategist.Set(type->TroopsInfo->SupportParameters != nullptr);
    IsFutureTroop.Set(type->TroopsInfo->IsFutureTroop());
    RankInfoContext->Set(type, New<UnitRankInfoProvider>(/*showBattleExp=*/false), TroopsOwnerType::Own);
    IsFree.Set(params.IsFree);
    Quantity->Set(ToInt32(static_cast<double>(params.TroopsCount)));
    ShowPrice(user);
    _params.SelectedQuantityChanged = params.SelectedQuantityChanged;
}

/// Shows the price and the time for the selected number of troops. If none are selected, shows the price of one.
void HospitalListItemContext::ShowPrice(const UserReadGuard& user) {
    const auto price = _params.GetPrice.SafeInvoke(user, *New<Troops>(TypeId(), std::max(Quantity->Value(), 1)));
    // SetPrice(user, ...) marks the price if the player lacks gold. Don't do this if the insurance of a subscription
    // pays, because the player needs no gold then.
    if (price.IsInsured)
        ResourcesPriceInit->SetPrice(price.Sum);
    else
        ResourcesPriceInit->SetPrice(user, price.Sum);
    // Also show the price without a discount, if there is a discount.
    RealPrice.Set(price.Sum && price.Full > ToInt64(price.Sum->GoldMoney) ? price.Full : 0);
    HealingTime.Set(FormatHelper::TimeLeft(price.Time, DateFormatModes::Short));
}

void HospitalListItemContext::OnQuantity(int32_t) {
    if (!_params.SelectedQuantityChanged) return;
    ShowPrice(AppModel::ReadUser());
    _params.SelectedQuantityChanged();
}

void HospitalListItemContext::OnOpenUnitInfo() {
    AppViewModel::Forms()->Open(
        New<UnitInfoState>(_params.UnitType, UnitSource::NonBuyingSource, TroopsOwnerType::Own));
}

void HospitalListItemContext::OnButtonRemoveUnit() {
    Ask(Warning(Localized("forms-hospital-healingTab-itemRemoveAlertText")), New<RemoveHealingCmd>(List{TypeId()}));
}

HospitalTabContext::HospitalTabContext() : HospitalTabContext(LossesType::Paid) {}

void HospitalTabContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Hospital().OnLossesChanged);
    Subscriber.EnableOnNormalized(user);
}

Ref<Troops> HospitalTabContext::GetLosses(const UserReadGuard& user) const {
    return user.Hospital().GetLossesByType(_losses);
}

double HospitalTabContext::GetDiscount(const UserReadGuard& user) const {
    return user.GlobalEvents().StaticDiscounts->Resurrection();
}

std::optional<DateTime> HospitalTabContext::GetExpirationTime(const UserReadGuard& user) const {
    return user.Hospital().GetMinExpirationTime(_losses, SceneLayer::All);
}

HospitalPrice HospitalTabContext::GetPrice(const UserReadGuard& user, const Troops& troops) const {
    if (AreFree(user)) return {};
    return {.Sum = user.Shop().GetResurrectionPrice(troops, _losses),
            .Full = ToInt64(user.Shop()
                                .GetResurrectionPrice(troops, _losses, /*useInsurance=*/false, /*withDiscount=*/false)
                                ->GoldMoney)};
}

/// How many percent of the lost troops the hospital can heal after an attack and after a defence. The player must pay
/// gold to revive the others.
struct FreePercents {
    double Attack, Defence;
};

static FreePercents GetFreePercents(const UserReadGuard& user) {
    return {.Attack = user.Hospital().GetFreeResurrectionPercent(/*forAttack=*/true),
            .Defence = user.Hospital().GetFreeResurrectionPercent(/*forAttack=*/false)};
}

/// Returns the text for an empty list. It says how many percent of the lost troops the player can heal, and how many
/// percent the player can revive for gold.
static String GetNoLossesText(const UserReadGuard& user) {
    const auto [attack, defence] = GetFreePercents(user);
    const int32_t paid = StaticData::Current()->HospitalData->LossesResurrectionPercents;
    return attack == defence ? Localized("forms-hospitalForm-noLosses", attack, paid)
                             : Localized("forms-hospitalForm-noLoses-forDifferentAttackAndDef", attack, defence, paid);
}

/// Returns the title of the tab for healing. It says how many percent of the lost troops the player can heal. If all
/// troops in the list belong to the future city, the title says this instead.
static String GetFreeTitle(const UserReadGuard& user, const List<HospitalListItemContext::Params>& losses) {
    if (losses.Count() > 0 && losses.All([](const auto& row) { return row.UnitType->TroopsInfo->IsFutureTroop(); }))
        return Localized("forms-hospitalForm-freeFutureUnitsResurrection");
    const auto [attack, defence] = GetFreePercents(user);
    return attack == defence ? Localized("forms-hospitalForm-freeResurrectionForFewPercents", attack)
                             : Localized("forms-hospitalForm-freeRes-forDifferentAttackAndDef", attack, defence);
}

/// Lists the lost troops that this tab can bring back. The title above the list says whether the player heals them,
/// pays gold for them or gets them for free.
void HospitalTabContext::Refresh(const UserReadGuard& user) {
    auto rows = List<HospitalListItemContext::Params>::New();
    if (const auto losses = GetLosses(user))
        for (const auto& [typeId, count] : losses->CountByType)
            if (const auto type = StaticData::GetObjectType(typeId))
                rows.Add({.UnitType = type,
                          .TroopsCount = count,
                          .IsFree = CanGiveUp(),  // true if the player can give up healing these troops
                          .GetPrice = {this, &HospitalTabContext::GetRowPrice},
                          .SelectedQuantityChanged = _onSelection});
    HospitalItems->Set(user, rows);
    IsEmpty.Set(rows.Count() == 0);
    CanHealTroops.Set(!user.Hospital().IsEmpty(LossesType::Free));
    const bool isTabForHealing = _losses == LossesType::Free;
    if (isTabForHealing)
        FirstBlockTitle.Set(GetFreeTitle(user, rows));
    else
        FirstBlockTitle.SetLocalizedValue(AreFree(user) ? "forms-hospital-freeNow"
                                                        : "forms-hospitalForm-resurrectionWithDiscount");
    NoLossesText.Set(GetNoLossesText(user));
    Discount.Set(AreFree(user) ? 0 : static_cast<int32_t>(GetDiscount(user)));
    ShowSelection(user);
    RefreshOnNormalized(user);
}

/// Lost troops stay in a tab only for some time. Shows how long the player still has before the first of them
/// disappear. Also refreshes the tab if the discount has changed, because this changes all prices.
void HospitalTabContext::RefreshOnNormalized(const UserReadGuard& user) {
    const bool hasDiscountChanged = !AreFree(user) && Discount != static_cast<int32_t>(GetDiscount(user));
    if (hasDiscountChanged) return Refresh(user);
    const auto expiration = GetExpirationTime(user);
    const auto remainingTime = expiration ? *expiration - user.Normalization().Time() : TimeSpan();
    Time.Set(FormatHelper::TimeLeft(remainingTime, DateFormatModes::Short));
}

Ref<Troops> HospitalTabContext::Selected() const {
    const auto troops = New<Troops>();
    for (int32_t i = 0; i < HospitalItems->Count(); ++i) {
        const auto row = (*HospitalItems)[i];
        if (row->Quantity->Value() > 0) troops->AddTroops(row->TypeId(), row->Quantity->Value());
    }
    return troops->IsEmpty() ? nullptr : troops;
}

Ref<Troops> HospitalTabContext::AskForSelected() const {
    const auto troops = Selected();
    if (!troops) ShowMessage("forms-hospital-noSelectedTroopsAlert");
    return troops;
}

/// Shows the total price of the selected troops, and whether all troops are selected.
void HospitalTabContext::ShowSelection(const UserReadGuard& user) {
    const auto troops = Selected();
    const auto price = troops ? GetPrice(user, *troops) : HospitalPrice();
    const int64_t gold = price.Sum ? ToInt64(price.Sum->GoldMoney) : 0;
    HasSelection.Set(troops != nullptr);
    bool areAllSelected = !IsEmpty;
    for (int32_t i = 0; i < HospitalItems->Count(); ++i) {
        const auto& quantity = *(*HospitalItems)[i]->Quantity;
        areAllSelected &= quantity.Value() == quantity.MaxValue();
    }
    SelectedAll.Set(areAllSelected);
    IsPaid.Set(!AreFree(user));
    SapphireAmount.Set(gold);
    SapphireAmountTotal.Set(price.Full > gold ? price.Full : 0);  // the price without a discount
}
void HospitalTabContext::OnSelection() { ShowSelection(AppModel::ReadUser()); }

void HospitalTabContext::OnSelectAllClick() { Select(!SelectedAll); }

void HospitalTabContext::Select(bool all) {
    for (int32_t i = 0; i < HospitalItems->Count(); ++i) {
        auto& quantity = *(*HospitalItems)[i]->Quantity;
        quantity.SetValue(all ? quantity.MaxValue() : 0);
    }
}

/// Brings the selected troops back. The player pays gold for them, unless this tab brings troops back for free.
void HospitalTabContext::OnResurrectLosses() {
    const auto troops = AskForSelected();
    if (!troops) return;
    const auto price = GetPrice(AppModel::ReadUser(), *troops).Sum;
    constexpr std::optional<bool> NoInsurance = std::nullopt;
    // The price already contains the discount.
    const auto cmd = New<BuyResurrectionTypeCmd>(troops, _losses, /*useDiscount=*/false, NoInsurance);
    if (price)
        Buy(price, cmd, _onDone);
    else
        Do(cmd, _onDone);
}

MassacreHospitalTabContext::MassacreHospitalTabContext() : HospitalTabContext(LossesType::Massacre) {}

bool MassacreHospitalTabContext::AreFree(const UserReadGuard& user) const {
    return !user.GlobalEvents().GetFirstTournament(TournamentStatsType::TowerMassacre, /*onlyRunning=*/true);
}

double MassacreHospitalTabContext::GetDiscount(const UserReadGuard& user) const {
    return user.GlobalEvents().StaticDiscounts->MassacreTournamentResurrection();
}

void MassacreHospitalTabContext::RefreshOnNormalized(const UserReadGuard& user) {
    if (IsPaid == AreFree(user)) return Refresh(user);  // the tournament has ended
    HospitalTabContext::RefreshOnNormalized(user);
}

void SubscriptionsLossesHospitalTabContext::Subscribe(const UserReadGuard& user) {
    HospitalTabContext::Subscribe(user);
    Subscriber.Enable(user.Subscriptions().OnChanged);
}

void SubscriptionsLossesHospitalTabContext::Refresh(const UserReadGuard& user) {
    HasSubscription.Set(user.Subscriptions().IsActive());
    HospitalTabContext::Refresh(user);
    if (!HasSubscription)
        NoLossesText.SetLocalizedValue("forms-hospital-noSubscription",
                                       StaticData::Current()->HospitalData->TroopsResurrectionDaysLimit);
}

Ref<Troops> SubscriptionsLossesHospitalTabContext::GetLosses(const UserReadGuard& user) const {
    return user.Subscriptions().IsActive() ? user.Hospital().GetSubscriptionLosses() : nullptr;
}

HospitalPrice SubscriptionsLossesHospitalTabContext::GetPrice(const UserReadGuard& user, const Troops& troops) const {
    return {.Sum = user.Shop().GetResurrectionPrice(troops, LossesType::Paid, /*useInsurance=*/true),
            .IsInsured = true};
}

std::optional<DateTime> SubscriptionsLossesHospitalTabContext::GetExpirationTime(const UserReadGuard& user) const {
    const bool isTooLate = user.Hospital().GetSubscriptionLosses()->IsEmpty();
    return isTooLate ? std::nullopt : user.Hospital().GetMinExpirationTime(/*includeFree=*/false, SceneLayer::All);
}

/// A subscription contains an insurance that pays for lost troops, up to a limit. Uses this insurance to bring the
/// selected troops back. If they cost more than the insurance can still pay, opens a popup about the limit instead.
void SubscriptionsLossesHospitalTabContext::OnResurrectLosses() {
    const auto troops = AskForSelected();
    if (!troops) return;
    const auto user = AppModel::ReadUser();
    const double gold = GetPrice(user, *troops).Sum->GoldMoney;
    const bool isCovered = user.Subscriptions().HasEnoughInsurance(gold);
    if (!isCovered) return AppViewModel::Popups()->Open(New<InsuranceLimitState>(gold));
    Do(New<BuyResurrectionTypeCmd>(troops, LossesType::Paid, /*useDiscount=*/false, /*useInsurance=*/true), _onDone);
}

void SubscriptionsLossesHospitalTabContext::OpenSubscription() {
    AppViewModel::Forms()->Open(
        FormType::BankForm,
        FormNavigation::OpenWithState(FormNavigation::OpenTab(BankTabType::Subscriptions),
                                      New<BankState>(FormType::HospitalForm, SubscriptionTypeId::Silver)));
}

}
