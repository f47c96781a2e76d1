#include "screens/bank/SubscriptionTabContext.h"

#include <algorithm>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/config/StaticHospitalData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/PromotionOfferSettings.h"
#include "model/market/ReadSubscriptionCmd.h"
#include "model/market/SubscriptionSettings.h"
#include "model/market/SubscriptionWrapper.h"
#include "model/payments/BillingHelper.h"
#include "model/payments/PaymentsManager.h"
#include "model/payments/Products.h"
#include "model/player/UserPrize.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "screens/bank/OfferTexts.h"
#include "screens/bank/StorePurchase.h"
#include "screens/controls/ShowMessage.h"
#include "screens/purchase/ItemPurchase.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "services/settings/DeviceData.h"
#include "services/text/Localized.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/Ask.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(SubscriptionBonusItemContext, Context,
    FIELD(SubscriptionTypeId), FIELD(IsAvailable), FIELD(IsOwned), FIELD(Trophy))
VANTREL_TYPE(InsuranceBonusProgressContext, RefreshableContext,
    FIELD(InsuranceLeft), FIELD(InsuranceLimit), FIELD(DaysToRevive), FIELD(BonusesExpirationTime))
VANTREL_TYPE(SubscriptionPeriodItemContext, Context,
    FIELD(PeriodInMonth), FIELD(Discount), FIELD(IsSelected), METHOD(OnClick))
VANTREL_TYPE(SubscriptionTabContext, RefreshableContext,
    FIELD(IsActive), FIELD(TabIndex), FIELD(ActiveSubscriptionTypeId), FIELD(CurrentPeriodInMonth), FIELD(IsActiveType),
    FIELD(IsCancelled), FIELD(HowToCancel), FIELD(EndCaption), FIELD(SubscriptionExpirationTimer),
    FIELD(NextSubscriptionTypeId), FIELD(NextPeriodInMonth), FIELD(Bonuses), FIELD(Insurance),
    FIELD(UserRobberiesCount), FIELD(TotalRobberiesCount), FIELD(HasGift), FIELD(CanBeClaimed), FIELD(Periods),
    FIELD(BuyCaption), METHOD(ClaimGift), METHOD(PurchaseSubscription), METHOD(OnEnd))

static constexpr auto Gift = static_cast<int32_t>(BlackMarketItemId::SubscriptionMonthlyBonus);

/// Returns all subscriptions in the store, starting with the lowest type. Never returns null.
static List<Ref<SubscriptionDto>> GetSubscriptions() {
    const auto subscriptions = AppModel::Payments().GetSortedSubscriptions();
    return subscriptions ? subscriptions : List<Ref<SubscriptionDto>>::New();
}

/// Returns the player's subscription, or null if it isn't active.
static Ref<Subscription> GetActive(const UserReadGuard& user) {
    return user.Subscriptions().IsActive() ? user.Subscriptions().Current() : nullptr;
}

void SubscriptionBonusItemContext::Set(const Parameters& parameters) {
    SubscriptionTypeId.Set(parameters.Type);
    IsAvailable.Set(parameters.IsAvailable);
    IsOwned.Set(parameters.IsOwned);
    Trophy->Set(parameters.Trophy);
}

void InsuranceBonusProgressContext::Set(vantrel::SubscriptionTypeId type) {
    _type = type;
    MarkAsDirty();
}

std::optional<DateTime> InsuranceBonusProgressContext::GetNext(const Subscription& subscription) {
    const bool endsWithBonuses =
        subscription.SuspensionReason && subscription.BonusesExpirationTime >= subscription.ExpirationDate;
    return endsWithBonuses ? std::nullopt : std::optional(subscription.BonusesExpirationTime);
}

void InsuranceBonusProgressContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Subscriptions().OnChanged);
}

/// Shows how much gold the insurance of a subscription pays for healing troops, how much of it is left, and when it is
/// available in full again. If `_type` is set, shows this type of subscription, otherwise the player's own.
void InsuranceBonusProgressContext::Refresh(const UserReadGuard& user) {
    const auto active = GetActive(user);
    double limit = active ? active->InsuranceLimit : 0;
    if (_type) {
        const auto subscription =
            GetSubscriptions().FirstOrDefault([&](const auto& each) { return each->Type == *_type && each->Prize; });
        limit = subscription ? subscription->Prize->InsuranceAmount : 0;
    }
    DaysToRevive.Set(StaticData::Current()->HospitalData->TroopsResurrectionDaysLimit);
    const bool isOwnSubscription = active && (!_type || *_type == active->SubscriptionType);
    InsuranceLimit.Set(static_cast<int32_t>(limit));
    // After a change to a smaller subscription, the used insurance can exceed the new limit.
    const double used = isOwnSubscription ? active->InsuranceUsed : 0;
    InsuranceLeft.Set(static_cast<int32_t>(std::max(limit - used, 0.0)));
    BonusesExpirationTime->Set(isOwnSubscription ? GetNext(*active) : std::nullopt, DateFormatModes::ThreeValues,
                               {.IgnoreWeeks = true});
}

void SubscriptionPeriodItemContext::Set(const Parameters& parameters) {
    _subscription = parameters.Subscription;
    _onSelect = parameters.OnSelect;
    PeriodInMonth.Set(_subscription->PeriodInMonths);
    Discount.Set(_subscription->Discount.value_or(0));
    IsSelected.Set(parameters.IsSelected);
}

void SubscriptionTabContext::Set(const UserReadGuard& user, FormType source, SubscriptionTypeId type) {
    _source = source == FormType::HospitalForm ? OpenShopClickType::Hospital : OpenShopClickType::BankButton;
    // Subscriptions have a type: silver, gold or platinum. Don't open the tab of a lower type than the player already
    // has. Also skip types that the store doesn't sell.
    if (const auto active = GetActive(user)) type = std::max(type, active->SubscriptionType);
    if (const auto lowest = GetSubscriptions().FirstOrDefault()) type = std::max(type, lowest->Type);
    TabIndex.Set(static_cast<int32_t>(type) - 1);
}

void SubscriptionTabContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(AppModel::Payments().OnProductsChange);  // the store may send the prices later
    Subscriber.Enable(user.Subscriptions().OnChanged);
    Subscriber.Enable(user.BlackMarket().ItemsChanged);
    Subscriber.Enable(user.Effect().OnEffectsChanged);
}

void SubscriptionTabContext::Refresh(const UserReadGuard& user) {
    const auto& features = *Features();
    IsActive.Set(user.Subscriptions().ExposureEnabled && features.Subscriptions->Enabled &&
                 !features.PromotionOffers->HideOffers && GetSubscriptions().Count() > 0);
    if (!IsActive) return;

    const auto active = GetActive(user);
    const auto getPeriod = [](const Ref<SubscriptionDto>& subscription) {
        return subscription ? subscription->PeriodInMonths : 0;
    };
    ActiveSubscriptionTypeId.Set(active ? static_cast<int32_t>(active->SubscriptionType) : 0);
    CurrentPeriodInMonth.Set(active ? getPeriod(AppModel::Payments().GetSubscription(active->SubscriptionId)) : 0);
    IsActiveType.Set(active && active->SubscriptionType == ShownType());
    IsCancelled.Set(IsActiveType && user.Subscriptions().IsSubscriptionCancelled());
    // Explain how a subscription can be cancelled. This depends on the store that has sold the active subscription.
    // Without a subscription, it depends on the device.
    const auto device = BillingHelper::DeviceType();
    const bool isIos = active ? active->PurchasingPlatformId == PurchasingPlatformId::Ios : device == DeviceOSId::iOs;
    if (IsCancelled)
        HowToCancel.Set(BillingHelper::IsStoreSimulated() ? Localized("forms-bank-nobodyPays") : String(""));
    else if (device == DeviceOSId::None)
        HowToCancel.SetLocalizedValue("forms-bank-subscription-unsubscribe-trial");
    else
        HowToCancel.SetLocalizedValue(isIos ? "forms-bank-subscription-unsubscribe-ios"
                                            : "forms-bank-subscription-unsubscribe-android");
    if (IsActiveType && device == DeviceOSId::None)
        EndCaption.SetLocalizedValue(IsCancelled ? "forms-bank-subscription-refund" : "forms-bank-subscription-end");
    else
        EndCaption.Set("");
    SubscriptionExpirationTimer->Set(active ? std::optional(active->ExpirationDate) : std::nullopt,
                                     DateFormatModes::Short, {.IgnoreWeeks = true});
    const auto nextSubscription = active && active->NextSubscriptionId
                                      ? AppModel::Payments().GetSubscription(*active->NextSubscriptionId)
                                      : nullptr;
    NextSubscriptionTypeId.Set(nextSubscription ? static_cast<int32_t>(nextSubscription->Type) : 0);
    NextPeriodInMonth.Set(getPeriod(nextSubscription));

    SetBonuses(user, active ? std::optional(active->SubscriptionType) : std::nullopt);
    Insurance->Set(ShownType());
    const auto robberyEffect =
        user.Effect().GetActiveEffectForCurrentUser(EffectTypeId::RobberedResourcesBonus, EffectSource::Subscription);
    const auto robberyUses = robberyEffect && IsActiveType ? robberyEffect->ActiveState : nullptr;
    UserRobberiesCount.Set(robberyUses ? robberyUses->UsageLeft.value_or(0) : 0);
    TotalRobberiesCount.Set(robberyUses ? robberyUses->UsageTotal.value_or(0) : 0);
    SetPeriods(IsActiveType ? active : nullptr);
}

/// Returns true if the subscription contains a gift that the player can collect each month.
static bool HasMonthlyGift(const SubscriptionDto& subscription) {
    const auto prize = subscription.Prize ? subscription.Prize->UserPrize : nullptr;
    return prize && prize->BlackMarketItems && prize->BlackMarketItems.Any([](const auto& each) {
        const auto item = StaticData::Current()->BlackMarketData->GetType(each.Key);
        return item && item->SubscriptionBonusData;
    });
}

/// Returns true if two subscriptions contain the same bonus, perhaps with different amounts. For effects, the type of
/// the effect must be equal too.
static bool IsSameBonus(const TrophyItemData& one, const TrophyItemData& other) {
    return one.TrophyType == other.TrophyType && (one.TrophyType != TrophyTypes::Effect || one.TypeId == other.TypeId);
}

/// Shows the bonuses of all subscriptions, and which of them the selected type contains. A type also contains the
/// bonuses of all lower types.
void SubscriptionTabContext::SetBonuses(const UserReadGuard& user, std::optional<SubscriptionTypeId> activeType) {
    using Parameters = SubscriptionBonusItemContext::Parameters;
    auto bonuses = List<Parameters>::New();
    HasGift.Set(GetSubscriptions().Any([this](const auto& each) {
        return each->Type <= ShownType() && HasMonthlyGift(*each);
    }));
    // Several types can contain the same bonus with different amounts. Show it only once, with the amount that the
    // selected type gives. So look at the selected type first, then at the lower types, and at the higher types last.
    // `Type` becomes the lowest type that contains the bonus.
    const auto subscriptions = GetSubscriptions().OrderBy([this](const auto& each) {
        const auto type = static_cast<int32_t>(each->Type);
        return each->Type <= ShownType() ? -type : type;
    });
    for (const auto& subscription : subscriptions) {
        if (!subscription->Prize) continue;
        for (const auto& trophy : TrophyDataFactory::Get(user, subscription->Prize->UserPrize)) {
            const auto sameBonus = std::ranges::find_if(
                bonuses, [&](const Parameters& each) { return IsSameBonus(*each.Trophy, *trophy); });
            if (sameBonus != bonuses.end()) {
                sameBonus->Type = std::min(sameBonus->Type, subscription->Type);
                continue;
            }
            const bool isAvailable = subscription->Type <= ShownType();
            const bool isOwned = isAvailable && activeType == ShownType();
            bonuses.Add({trophy, subscription->Type, isAvailable, isOwned});
        }
    }
    Bonuses->Set(bonuses.OrderBy(&Parameters::Type));
    // The player receives the monthly gift as an item and must still open it. The button for this is on the tab of the
    // current subscription. If the subscription has ended, the button is on all tabs.
    CanBeClaimed.Set(user.BlackMarket().HasItems(Gift) && (!activeType || activeType == ShownType()));
}

/// Returns the price as text. The store usually sends this text. Otherwise formats the price for the player's language.
/// Returns "" if the price isn't known yet.
static String GetPrice(const SubscriptionDto& subscription) {
    if (!String::IsNullOrEmpty(subscription.Price)) return subscription.Price;
    if (String::IsNullOrEmpty(subscription.Currency)) return "";
    return Format(AppModel::GetCurrentCulture(), "{0:N2} {1}", subscription.Amount, subscription.Currency);
}

static String GetBuyCaption(const SubscriptionDto& subscription) {
    const auto price = GetPrice(subscription);
    const bool isFree = BillingHelper::IsStoreSimulated() && !String::IsNullOrEmpty(price);
    return isFree ? Localized("forms-bank-subscription-noPrice", price) : price;
}

/// Shows the periods for which the player can buy the selected type, and selects one of them: the player's choice, the
/// period of the current subscription, or the shortest.
void SubscriptionTabContext::SetPeriods(const Ref<Subscription>& current) {
    const auto periods = GetSubscriptions()
                             .Where([this](const auto& each) { return each->Type == ShownType(); })
                             .OrderBy(&SubscriptionDto::Amount);
    // If the player has selected a period for another type of subscription, select the same period for this type.
    const auto matchesChoice = [this](const auto& each) {
        if (!_chosen) return false;
        return each->Type == _chosen->Type ? each->Id == _chosen->Id : each->PeriodInMonths == _chosen->PeriodInMonths;
    };
    const auto chosenPeriod = periods.FirstOrDefault(matchesChoice);
    const auto currentPeriod =
        current ? periods.FirstOrDefault([&](const auto& each) { return each->Id == current->SubscriptionId; })
                : nullptr;
    _selected = chosenPeriod;
    if (!_selected) _selected = currentPeriod;
    if (!_selected) _selected = periods.FirstOrDefault();
    // The player can't buy the current subscription again. So leave the caption empty, which hides the button. But if
    // the player has cancelled the subscription, the button offers to renew it.
    const bool isCurrentSelected = currentPeriod && _selected == currentPeriod;
    if (isCurrentSelected)
        BuyCaption.Set(IsCancelled ? Localized("forms-bank-subscription-renew") : String(""));
    else
        BuyCaption.Set(_selected ? GetBuyCaption(*_selected) : String(""));
    Periods->Set(periods.Select([this](const auto& each) {
        return SubscriptionPeriodItemContext::Parameters{
            each, each == _selected, {this, &SubscriptionTabContext::OnSelect}};
    }));
    ReportSelectionToServer();
}

/// Informs the server which subscription the player looks at. Each report has a new id. If the player then buys the
/// subscription, the purchase contains this id.
void SubscriptionTabContext::ReportSelectionToServer() {
    if (!_selected || _exposed == _selected->Id) return;
    _exposed = _selected->Id;
    _exposureId = Guid::NewGuid();
    New<ReadSubscriptionCmd>(_selected->Id, _exposureId.ToString())->DisableErrorPopup()->Execute();
}

void SubscriptionTabContext::OnSelect(const Ref<SubscriptionDto>& subscription) {
    _chosen = subscription;
    MarkAsDirty();
}

void SubscriptionTabContext::ClaimGift() {
    if (AppModel::ReadUser().BlackMarket().HasItems(Gift))
        ItemPurchase::Use(StaticData::Current()->BlackMarketData->GetType(Gift));
}

/// Buys or renews the selected subscription. If the player has another subscription, asks whether to replace it.
void SubscriptionTabContext::PurchaseSubscription() {
    if (!_selected) return;
    if (IsStoreBusy()) return;
    const Action<> buy = [plan = _selected, source = _source, exposure = _exposureId.ToString()] {
        BuyInStore([&] { return New<StartSubscriptionCmd>(plan, source, exposure); });
    };
    const auto active = GetActive(AppModel::ReadUser());
    const bool isSame = active && active->SubscriptionId == _selected->Id;
    // A cancelled subscription is usually renewed in the store. If purchases are free, there is no real store, so the
    // game renews the subscription itself.
    if (isSame && BillingHelper::IsStoreSimulated())
        Renew(*active);
    else if (active && !isSame)
        vantrel::Ask(Warning(Localized("forms-bank-subscription-replace")), buy);
    else
        buy();
}

/// Cancels the subscription after the player has confirmed it. A cancelled subscription still runs until the end of its
/// period. If it is already cancelled, offers to end it immediately. The button for this exists only where purchases
/// are free. Otherwise the player cancels the subscription in the store.
void SubscriptionTabContext::OnEnd() {
    using enum SubscriptionNotificationType;
    const auto active = GetActive(AppModel::ReadUser());
    if (!active) return;
    if (!IsCancelled)
        return Ask(Warning(Localized("forms-bank-subscription-end-question")),
                   New<ChangeSimulatedSubscriptionCmd>(*active, Cancel));
    Ask(Warning(Localized("forms-bank-subscription-refund-question", SubscriptionExpirationTimer->Time)),
        New<ChangeSimulatedSubscriptionCmd>(*active, Refund), [] { ShowMessage("forms-bank-subscription-refunded"); });
}

/// Renews a cancelled subscription, so that it continues after the current period. This is a change of the plan
/// (`ChangePlan`) in which the new plan is the current one.
void SubscriptionTabContext::Renew(const Subscription& current) {
    Do(New<ChangeSimulatedSubscriptionCmd>(current, SubscriptionNotificationType::ChangePlan),
       [periodEnd = current.ExpirationDate] {
           ShowMessage("forms-bank-subscription-renewed", Localizer::GetLocalDateString(periodEnd));
       });
}
}
