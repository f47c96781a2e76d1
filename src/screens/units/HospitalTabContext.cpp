/*
 * Shows one kind of lost troops as rows with sliders and turns the chosen numbers into a price and
 * a command that brings them back. The tab given at construction selects the losses, the price and
 * the way of paying. Refresh rebuilds the rows, and a moved slider reports through its row's
 * callback to ShowSelection, which prices the selection anew. The sliders themselves hold the
 * selection, and Selected reads them on each call. ShowSelection and the refresh steps are virtual
 * so that the healing tab can extend them.
 */
#include "screens/units/HospitalTabContext.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/StaticResurrectionData.h"
#include "model/economy/ShopWrapper.h"
#include "model/heroes/HospitalCommands.h"
#include "model/heroes/ResurrectionWrapper.h"
#include "model/market/SubscriptionWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/quests/QuestState.h"
#include "model/quests/TournamentStatsType.h"
#include "model/sector/LossesType.h"
#include "model/sector/Troops.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/PurchaseStates.h"
#include "screens/forms/TroopsStates.h"
#include "screens/purchase/MiniBankHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/LocalizedText.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

VANTREL_TYPE(HospitalListItemContext, Context, "Assets.Mobile.ViewModel.Base.Forms.Hospital.HospitalListItemContext",
    FIELD(CurrentId), FIELD(UnitTitle), FIELD(Quantity), FIELD(IsFree), METHOD(OnOpenUnitInfo), METHOD(OnButtonRemoveUnit))
VANTREL_TYPE(HospitalTabContext, RefreshableContext, "Assets.Mobile.ViewModel.Base.Forms.Hospital.HospitalTabContext",
    FIELD(HospitalItems), FIELD(IsEmpty), FIELD(SelectedAll), FIELD(HasSelection), FIELD(Price), FIELD(NoLossesText), FIELD(Time),
    FIELD(Discount), METHOD(OnSelectAllClick), METHOD(OnRessurectLosses))

void HospitalListItemContext::Set(const UserReadGuard&, const Params& params) {
    _type = params.UnitType;
    // Filling the slider below may raise its change event. With the callback cleared, that does
    // not reach the tab while its rows are only partly filled; it is put back as the last step.
    _onChanged = nullptr;
    CurrentId.Set(_type->Id);
    UnitTitle.Set(LocalizedText::TextOf(_type->Name));
    IsFree.Set(params.IsFree);
    Quantity->Set(ToInt32(static_cast<double>(params.TroopsCount)));
    _onChanged = params.SelectedQuantityChanged;
}

// Valid only after Set, which gives the row its type.
int32_t HospitalListItemContext::TypeId() const { return _type->Id; }

void HospitalListItemContext::OnOpenUnitInfo() {
    AppViewModel::Forms()->Open(FormType::UnitInfoForm, New<UnitInfoState>(_type, UnitSource::NonBuyingSource, TroopsOwnerType::Own));
}

// Gives up the whole type, whatever the slider shows, as the command gets only the type id. The id
// is copied into the callback because Set may give this row another type while the box is open.
void HospitalListItemContext::OnButtonRemoveUnit() {
    AppViewModel::Dialogs()->OpenMessageBox(Localizer::Instance()->Localize("forms-hospital-healingTab-itemRemoveAlertText"),
                                            DialogResult::Yes | DialogResult::No, [typeId = TypeId()](DialogResult result) {
                                                if (result == DialogResult::Yes) New<RemoveHealingCmd>(List{typeId})->Execute();
                                            });
}

static Ref<QuestState> GetMassacre(const UserReadGuard& user) {
    return user.GlobalEvents().GetFirstTournament(TournamentStatsType::TowerMassacre, true);
}

// The Hospital and SubscriptionsLosses tabs both count as paid losses. They differ in GetLosses,
// which reads the insured ones from a separate list.
static LossesType LossesOf(HospitalTab tab) {
    return tab == HospitalTab::Heailing         ? LossesType::Free
           : tab == HospitalTab::MassacreLosses ? LossesType::Massacre
                                                : LossesType::Paid;
}

bool HospitalTabContext::IsHealing() const noexcept { return _tab == HospitalTab::Heailing; }
bool HospitalTabContext::IsMassacreOver(const UserReadGuard& user) const {
    return _tab == HospitalTab::MassacreLosses && !GetMassacre(user);
}

void HospitalTabContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Resurrection().OnLossesChanged);
    Subscriber.EnableOnNormalized(user);
}

// Insured losses are listed only while the subscription is active; null leads to an empty tab.
Ref<Troops> HospitalTabContext::GetLosses(const UserReadGuard& user) const {
    if (_tab != HospitalTab::SubscriptionsLosses) return user.Resurrection().GetLossesByType(LossesOf(_tab));
    return user.Subscriptions().IsActive() ? user.Resurrection().GetSubscriptionLosses() : nullptr;
}

// The order matters: IsEmpty is set before RefreshOnNormalized reads it, and the rows are filled
// before ShowSelection adds them up.
void HospitalTabContext::Refresh(const UserReadGuard& user) {
    auto rows = List<HospitalListItemContext::Params>::New();
    // Types that the static data does not know get no row, so IsEmpty goes by the rows and not by
    // the losses.
    if (const auto losses = GetLosses(user))
        for (const auto& [typeId, count] : losses->CountByType)
            if (const auto type = StaticData::GetObjectType(typeId)) rows.Add({type, count, IsHealing(), _onSelection});
    HospitalItems->Set(user, rows);
    IsEmpty.Set(rows.Count() == 0);
    SelectedAll.Set(false);
    NoLossesText.SetLocalizedValue(IsHealing() ? "forms-hospitalForm-noFreeLosses" : "forms-hospitalForm-noPaidLosses",
                                   StaticData::Current()->ResurrectionData->LossesResurrectionPercents);
    const auto& discounts = *user.GlobalEvents().StaticDiscounts;
    Discount.Set(static_cast<int32_t>(_tab == HospitalTab::Hospital         ? discounts.Resurrection()
                                      : _tab == HospitalTab::MassacreLosses ? discounts.MassacreTournamentResurrection()
                                                                            : 0));
    ShowSelection(user);
    RefreshOnNormalized(user);
}

// Shows the time to the earliest expiry: 120 s ahead gives two minutes. The text is blank without
// rows, without an expiry, or once that moment is reached.
void HospitalTabContext::RefreshOnNormalized(const UserReadGuard& user) {
    const auto until = user.Resurrection().GetMinExripationTime(LossesOf(_tab), SceneLayer::All);
    const auto now = user.Normalization().Time();
    Time.Set(!IsEmpty && until && *until > now ? FormatHelper::GetDateTimeString(*until - now, DateFormatModes::Short) : "");
}

// Builds a new object on each call, so a handler can keep it while the sliders move on. Rows at 0
// are left out, and an empty result becomes null, which callers test for.
Ref<Troops> HospitalTabContext::Selected() const {
    const auto troops = New<Troops>();
    for (int32_t i = 0; i < HospitalItems->Count(); ++i) {
        const auto row = (*HospitalItems)[i];
        if (row->Quantity->Value() > 0) troops->AddTroops(row->TypeId(), row->Quantity->Value());
    }
    return troops->IsEmpty() ? nullptr : troops;
}

/// Null for nothing.
Ref<Resources> HospitalTabContext::GetPrice(const UserReadGuard& user, const Troops& troops) const {
    if (IsHealing()) return user.Shop().GetHealingPrice(troops, true);
    // Once the tournament is over its losses cost nothing, which is expressed as a null price.
    if (IsMassacreOver(user)) return nullptr;
    return user.Shop().GetResurrectionPrice(troops, LossesOf(_tab), _tab == HospitalTab::SubscriptionsLosses);
}

void HospitalTabContext::ShowSelection(const UserReadGuard& user) {
    const auto troops = Selected();
    // Price is null both for no selection and for a free one, so this flag is what tells them
    // apart.
    HasSelection.Set(troops != nullptr);
    const auto price = troops ? GetPrice(user, *troops) : nullptr;
    Price->Set(price, {.Missing = price ? price - user.Resources().Raw() : nullptr});
}
// May be reached while a caller such as OnButtonMaxClick still holds its own read of the user,
// hence the call that can use the current one.
void HospitalTabContext::OnSelection() { ShowSelection(AppModel::ReadUserOrUseCurrent()); }

void HospitalTabContext::OnSelectAllClick() {
    // Switched first, so the loop already sees the new value: on sets each slider to its maximum,
    // off sets it to 0. Moving a slider by hand leaves the mark as it is.
    SelectedAll.Set(!SelectedAll);
    for (int32_t i = 0; i < HospitalItems->Count(); ++i) {
        const auto& quantity = *(*HospitalItems)[i]->Quantity;
        (*HospitalItems)[i]->Quantity->SetValue(SelectedAll ? quantity.MaxValue() : 0);
    }
}

// Insured losses are paid from the insurance and all others through the purchase check. The price
// is worked out again at the click and not taken from the display.
void HospitalTabContext::OnRessurectLosses() {
    const auto troops = Selected();
    if (!troops)
        return AppViewModel::Dialogs()->OpenMessageBox(Localizer::Instance()->Localize("forms-hospital-noSelectedTroopsAlert"));
    const bool isInsured = _tab == HospitalTab::SubscriptionsLosses;
    Ref<Resources> price;
    {
        const auto user = AppModel::ReadUser();
        price = GetPrice(user, *troops);
        // Insurance is measured by the gold part of the price. If it falls short, the popup opens
        // and no command is sent. The null price of a finished massacre belongs to another tab and
        // does not get here.
        if (isInsured && !user.Subscriptions().HasEnoughInsurance(price->GoldMoney))
            return AppViewModel::Popups()->Open(PopupType::InsuranceLimitPopup, New<InsuranceLimitState>(price->GoldMoney));
    }
    // Copies the tab and the troops instead of capturing this, so a delayed callback does not
    // depend on the context still existing. The true for StartHealingCmd matches the flag with
    // which GetPrice asked for the healing price.
    const Action<> execute = [troops, tab = _tab, isInsured] {
        if (tab == HospitalTab::Heailing)
            New<StartHealingCmd>(troops, true)->BlockUi()->Execute();
        else
            New<BuyResurrectionTypeCmd>(troops, LossesOf(tab), false, isInsured ? std::optional(true) : std::nullopt)->BlockUi()->Execute();
    };
    // The insurance was checked above, so there is no purchase to validate. Other tabs pass their
    // price on, including null for free losses.
    if (isInsured)
        execute();
    else
        MiniBankHelper::ValidatePurchase({.Price = price, .OnOkCallback = execute});
}

}
