#include "screens/bank/PromotionPackContext.h"

#include <cmath>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/army/Troops.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/army/TroopsWrapper.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/economy/DefenseCenterWrapper.h"
#include "model/market/PromotionOfferSettings.h"
#include "model/market/UnitedPrize.h"
#include "model/market/UserPromotionOfferExtensions.h"
#include "model/market/UserPromotionWrapper.h"
#include "model/payments/PaymentsManager.h"
#include "model/payments/Products.h"
#include "model/payments/StartPayCmd.h"
#include "model/player/Resources.h"
#include "model/player/UserPrize.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/TriggerEventType.h"
#include "model/settings/FeatureSettings.h"
#include "screens/bank/OfferPacksHelper.h"
#include "screens/bank/OfferTexts.h"
#include "screens/bank/OffersLog.h"
#include "screens/bank/RetentionPackContexts.h"
#include "screens/bank/StorePurchase.h"
#include "screens/buildings/BuildingBonuses.h"
#include "screens/controls/PopupQueue.h"
#include "screens/forms/MarketStates.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(PromotionPackContext, RefreshableContext,
    FIELD(Title), FIELD(Description), FIELD(BannerName), FIELD(ColorIndex), FIELD(IndicatorIndex),
    FIELD(TriggerEventTypeId), FIELD(Timer), FIELD(SpecialItems), FIELD(Items), FIELD(CanShowDetail),
    FIELD(TotalAttack), FIELD(TotalRecon), FIELD(TotalDefence), FIELD(FortificationLevel), FIELD(ItemsDefence),
    FIELD(ItemsDefenceBonus), FIELD(CurrencyType), FIELD(Amount), FIELD(TotalItemsWorth), FIELD(Total),
    FIELD(TotalBonusPercents), FIELD(Price), FIELD(PriceNote), FIELD(OldPrice), FIELD(DiscountPercents),
    FIELD(ClientDiscountPercents), FIELD(BlueLightPoints), FIELD(PurchasesLeftCount), METHOD(OnGetPack),
    METHOD(OnShowMore), METHOD(OnMarkAsRead))
VANTREL_TYPE(TriggerPopupContext, PopupContextRefreshableBase,
    FIELD(OfferInfo), METHOD(OnMarkAsRead), METHOD(OnOfferBuy))
VANTREL_TYPE(PromotionPackFormContext, FormContextBase, FIELD(Pack))

OfferData::OfferData(const UserReadGuard& user, const Ref<UserPromotionOffer>& offer)
    : Offer(user, offer), _isRetentionPack(offer->TypeId == PromotionOfferTypeId::RetentionPack) {}

const TypeInfo& OfferData::RelatedContextType() const {
    return _isRetentionPack ? RetentionPackOfferContext::ThisType : PromotionPackContext::ThisType;
}

void OfferData::SetTo(Context& context, const UserReadGuard*) {
    static_cast<PromotionPackContext&>(context).Set(Ref(this));
}

void PromotionPackContext::Set(const Ref<OfferData>& data) {
    _data = data;
    MarkAsDirty();
}

void PromotionPackContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Promotions().OnChanged);
    Subscriber.EnableOnNormalized(user);
}

/// Shows the price, up to two discounts, and the points that the purchase earns in the event "Blue Light". One discount
/// belongs to the price in the store. The other one (`ClientDiscount`) is only a label that the server has sent with
/// the offer.
void PromotionPackContext::SetPrices(const UserReadGuard& user, const UserPromotionOffer& offer) {
    Price.Set(OfferTexts::GetPrice(_product));
    PriceNote.Set(OfferTexts::GetPriceNote(_product));
    OldPrice.Set(OfferTexts::GetOldPrice(_product));
    DiscountPercents.Set(OfferTexts::GetDiscount(_product));
    const auto& settings = offer.InterfaceSettings();
    const int32_t discount = settings ? settings->ClientDiscount.value_or(0) : 0;
    ClientDiscountPercents.Set(discount > 0 ? Localized("controls-clientDiscount-sale", discount) : String(""));
    BlueLightPoints.Set(OfferTexts::GetBlueLightPoints(user, _product));
}

/// Shows an offer: its texts, its content with the total strength and worth, its price, and how often the player can
/// still buy it.
void PromotionPackContext::Refresh(const UserReadGuard& user) {
    if (!_data) return;
    const auto& offer = *Offer().Get(user);
    _product = UserPromotionOfferExtensions::GetProduct(offer);
    Title.Set(OfferTexts::GetTitle(offer));
    Description.Set(OfferTexts::GetDescription(offer));
    BannerName.Set(OfferTexts::GetBanner(offer));
    ColorIndex.Set(_data->ColorIndex);
    TriggerEventTypeId.Set(offer.TriggerData ? static_cast<int32_t>(offer.TriggerData->TriggerEventType) : 0);
    Timer->Set(OfferTexts::GetShownEnd(offer), DateFormatModes::Full, {}, _data->OnExpired);

    const auto prize = GetPrize(offer);
    SetItems(user, offer, prize);
    SetFortifications(user, offer);
    SetPowers(user, prize);
    SetWorth(offer, prize);
    SetPrices(user, offer);
    // An offer with a single skin can be bought only once, because players don't need the same skin twice. This doesn't
    // apply to offers with several skins.
    const auto allItems = offer.Prize ? offer.Prize->ToUserPrize() : nullptr;
    const bool hasSingleSkin = OfferPacksHelper::GetTempSkinInPrizeCount(allItems) == 1;
    PurchasesLeftCount.Set(hasSingleSkin ? 1 : offer.UsageCount - offer.BoughtCount);
    RefreshOnNormalized(user);
}

/// Shows whether the offer is special or new. This can change with time, so the function runs regularly.
void PromotionPackContext::RefreshOnNormalized(const UserReadGuard& user) {
    if (!_data) return;
    const auto& offer = *Offer().Get(user);
    auto indicator = OfferIndicator::None;
    if (UserPromotionOfferExtensions::ShowSpecialIndicator(offer))
        indicator = OfferIndicator::Special;
    else if (UserPromotionOfferExtensions::ShowCounterIndicator(offer))
        indicator = OfferIndicator::New;
    IndicatorIndex.Set(indicator);
}

/// Returns true if the offer strengthens the defences of the player's base. The offer then shows how much stronger the
/// defences become.
static bool IsForFortifications(const UserPromotionOffer& offer) {
    return offer.TriggerData && offer.TriggerData->TriggerEventType == TriggerEventType::Fortification;
}

Ref<UnitedPrize> PromotionPackContext::GetPrize(const UserPromotionOffer& offer) const { return offer.Prize; }

bool PromotionPackContext::Hides(const UserReadGuard& user, TrophyTypes type, const Ref<const BlackMarketItem>& item,
                                 int32_t count) const {
    return OfferPacksHelper::ShopHides(user, type, item, count);
}

int32_t PromotionPackContext::ItemsLimit(const UserPromotionOffer& offer) const {
    constexpr int32_t UsualLimit = 5;
    return offer.TypeId == PromotionOfferTypeId::Trigger ? std::numeric_limits<int32_t>::max() : UsualLimit;
}

/// Shows the items in the offer. The shop's list shows a few special items in large, and some of the other items below
/// them. The detailed view shows all items in the same size.
void PromotionPackContext::SetItems(const UserReadGuard& user, const UserPromotionOffer& offer,
                                    const Ref<UnitedPrize>& prize) {
    _hidesItems = false;
    const auto getTrophies = [&](const Ref<UserPrize>& prizePart, TrophyMode mode) {
        const auto hides = [&](TrophyTypes type, const Ref<const BlackMarketItem>& item, int32_t count) {
            const bool isHidden = Hides(user, type, item, count);
            if (isHidden) _hidesItems = true;
            return isHidden;
        };
        return TrophyDataFactory::Get(
            user, prizePart,
            {.Mode = mode, .ExcludeBonusCrystals = true, .ExcludeBonusTopazes = true, .Excludes = hides});
    };
    const bool hasSpecialItems = prize && !IsForFortifications(offer);
    const auto specialItems = getTrophies(hasSpecialItems ? prize->PrimaryPrize : nullptr, TrophyMode::Primary);
    const auto usualItems = getTrophies(prize ? prize->SecondaryPrize : nullptr, TrophyMode::Default);

    // Offers that appear after an event in the game (`Trigger`) show more special items in large. Special items above
    // the limit are shown like usual items. The limit is 0 in the detailed view, because it shows all items in the same
    // size.
    constexpr int32_t UsualSpecialLimit = 2, SpecialLimitAfterEvent = 4;
    int32_t specialLimit = offer.TypeId == PromotionOfferTypeId::Trigger ? SpecialLimitAfterEvent : UsualSpecialLimit;
    if (_data->IsDetailedView) specialLimit = 0;
    auto otherItems = specialItems.Skip(specialLimit);
    otherItems.AddRange(usualItems);
    const int32_t otherCount = otherItems.Count();
    if (!_data->IsDetailedView) {
        // If the row of special items is full, there is room for only a few other items below it.
        constexpr int32_t LimitBelowFullRow = 3;
        const bool isSpecialRowFull = specialItems.Count() >= specialLimit;
        otherItems = otherItems.Take(isSpecialRowFull ? LimitBelowFullRow : ItemsLimit(offer));
    }
    SpecialItems->Set(specialItems.Take(specialLimit));
    Items->Set(otherItems);
    const int32_t shownCount = SpecialItems->Count() + Items->Count();
    const bool hasMoreItems = Items->Count() < otherCount;
    // The detailed view is only useful if the list has no room for all items. The server can also turn off its button
    // for small offers, which show no more than `DetailedViewItemsCount` items.
    CanShowDetail.Set(!_data->IsDetailedView && hasMoreItems &&
                      shownCount > Features()->PromotionOffers->DetailedViewItemsCount);
}

/// If the offer contains fortifications for the base, shows their level and how much they improve the defence.
/// Otherwise hides these texts. A fortification can have a robot with some power, and can also raise the defence of the
/// base by some percent.
void PromotionPackContext::SetFortifications(const UserReadGuard& user, const UserPromotionOffer& offer) {
    FortificationLevel.Set("");
    ItemsDefence.Set("");
    ItemsDefenceBonus.Set("");
    if (!IsForFortifications(offer) || !offer.Prize) return;
    const auto fortifications = TrophyDataFactory::Get(user, offer.Prize->SecondaryPrize).Where([](const auto& trophy) {
        return trophy->TrophyType == TrophyTypes::Fortification;
    });
    if (fortifications.IsNullOrEmpty()) return;
    double power = 0, bonusPercents = 0;
    for (const auto& fortification : fortifications) {
        const auto& building = *StaticData::GetObjectType(fortification->TypeId)->BuildingInfo;
        const auto level = building.GetLevelInfo(fortification->Level);
        if (!level) continue;
        power += GetRobotPower(user, *level) * fortification->Count;  // 0 if the fortification has no robot
        bonusPercents +=
            DefenseCenterWrapper::ConvertDefenceBonusToPercentage(level->DefenceBonusPoints.value_or(0)) *
            fortification->Count;
    }
    FortificationLevel.SetFormat("{0}", fortifications[0]->Level);  // only the level of the first one is shown
    ItemsDefence.SetFormat("{0}", power);
    if (bonusPercents > 0)
        ItemsDefenceBonus.SetLocalizedValue("forms-global-variableWithPercentageAndPlus", bonusPercents);
}

/// Returns the rounded amount as text, or "" if it is 0.
static String FormatAmount(double number) {
    return number >= 0.5 ? FormatHelper::Amount(std::nearbyint(number)) : String("");
}

/// Shows how strong the troops in the offer are in attack, reconnaissance and defence. For scouts, `Attack` contains
/// the strength in reconnaissance, because scouts don't attack.
void PromotionPackContext::SetPowers(const UserReadGuard& user, const Ref<UnitedPrize>& prize) {
    const auto allItems = prize ? prize->ToUserPrize() : nullptr;
    double attack = 0, recon = 0, defence = 0;
    if (allItems && allItems->Troops)
        for (const auto& [typeId, count] : allItems->Troops->CountByType) {
            const auto type = StaticData::GetObjectType(typeId);
            const auto power = TrophyDataFactory::GetPower(user, *type);
            const bool isScout = type->TroopsInfo->KindId == TroopsKindId::Recon;
            (isScout ? recon : attack) += power.Attack * static_cast<double>(count);
            defence += power.Defence * static_cast<double>(count);
        }
    TotalAttack.Set(FormatAmount(attack));
    TotalRecon.Set(FormatAmount(recon));
    TotalDefence.Set(FormatAmount(defence));
}

/// Shows how much gold the offer contains, and what its other items are worth in gold. For offers of topazes, shows the
/// two amounts in topazes instead.
void PromotionPackContext::SetWorth(const UserPromotionOffer& offer, const Ref<UnitedPrize>& prize) {
    const bool isTopaz = offer.VirtualCurrencyType == VirtualCurrencyType::Topazes;
    double amount = UserPromotionOfferExtensions::GetWorth(prize, isTopaz);
    // The player gets the items of the offer, and also the gold or topazes of the store's product. Packs with daily
    // rewards are an exception: all their gold and topazes are in the daily rewards.
    if (_product && offer.TypeId != PromotionOfferTypeId::RetentionPack) {
        // Careful: the bonus is added to the usual amount only for gold. For topazes, it replaces a missing amount.
        const int64_t topazes = _product->Topazes.value_or(_product->TopazesBonus.value_or(0));
        const int64_t goldMoney = _product->GoldMoney + _product->GoldMoneyBonus;
        amount += static_cast<double>(isTopaz ? topazes : goldMoney);
    }
    const auto worth = isTopaz ? offer.TopazesPrice : offer.GoldMoneyPrice;
    const bool hasItems = SpecialItems->Count() + Items->Count() > 0;
    // The server only sends the worth of all items together. If some items are hidden, this number would be too high
    // for the visible ones.
    const bool isWorthKnown = hasItems && !_hidesItems;
    CurrencyType.Set(isTopaz);
    Amount.Set(static_cast<int32_t>(amount));
    TotalItemsWorth.Set(isWorthKnown ? FormatAmount(static_cast<double>(worth)) : String(""));
    Total.Set(Localized(
        isTopaz ? "controls-aggressivePack-totalValueInTopaz" : "controls-aggressivePack-totalValueInSapphires",
        amount + static_cast<double>(worth)));
    TotalBonusPercents.Set(hasItems && offer.BonusPercents > 0
                               ? Localized("forms-global-variableWithPercentageAndPlus", offer.BonusPercents)
                               : String(""));
}

/// Waits until the player has bought this offer, and then opens the player's skins, so that the player can use the new
/// one. The player may cancel the purchase, which the store doesn't report. So the listener stops after the next
/// purchase, even if it failed or was for something else.
static void OpenSkinsWhenBought(const UserPromotionOffer& offer) {
    struct PurchaseListener : Object {
        EventSubscriber Purchase;
    };
    // There is at most one listener, for the latest offer. The callbacks below own it, so it is destroyed when it
    // unsubscribes.
    static Weak<PurchaseListener> latestListener;
    if (const auto previous = latestListener.Lock()) previous->Purchase.Unsubscribe();
    const auto listener = New<PurchaseListener>();
    latestListener = listener;
    listener->Purchase.Subscribe(
        AppModel::Payments().OnPurchasesValidated,
        [listener, id = offer.OfferId, countBefore = offer.BoughtCount](const UserReadGuard& user) {
            // `Unsubscribe` can destroy this lambda with its copy of `listener`. So hold another reference until the
            // end of this function.
            const Ref held(listener);
            held->Purchase.Unsubscribe();
            // An offer disappears after the last possible purchase. So if it no longer exists, the player has bought
            // it.
            const auto currentOffer = user.Promotions().GetOffer(id);
            if (!currentOffer || currentOffer->BoughtCount > countBefore)
                PopupQueue::Instance().Enqueue({FormType::MyItemsForm, New<BlackMarketState>(Categories::Skins)});
        });
    listener->Purchase.Subscribe(AppModel::Payments().OnPurchasesFailed, [listener](const UserReadGuard&) {
        const Ref held(listener);
        held->Purchase.Unsubscribe();
    });
}

/// Buys the offer for real money. If it contains a skin, opens the player's skins after the purchase.
void PromotionPackContext::OnGetPackFrom(ExposureLocation location) {
    if (!_data) return;
    Log(PromotionOfferStateId::ClickedBuy, location);
    if (!_product || IsStoreBusy()) return;
    const auto info = StartPaymentInfo::FromOffer(*Offer().Get(AppModel::ReadUser()));
    BuyInStore([&] { return New<StartPayCmd>(_product, info)->IfOk({this, &PromotionPackContext::OnBought}); });
    const auto isSkin = [](const Ref<Context>& item) {
        return static_cast<TrophyItemContext&>(*item).TrophyTypeId == TrophyTypes::SectorSkin;
    };
    if (SpecialItems->GetContexts().Any(isSkin) || Items->GetContexts().Any(isSkin))
        OpenSkinsWhenBought(*Offer().Get(AppModel::ReadUser()));
}

void PromotionPackContext::OnShowMore() {
    Log(PromotionOfferStateId::IsRead, ExposureLocation::Bank, /*clickedMore=*/true);
    AppViewModel::Forms()->Open(New<PromotionPackState>(Offer(), ColorIndex));
}

void PromotionPackContext::Log(PromotionOfferStateId state, ExposureLocation location, bool clickedMore) const {
    if (!_data || !_data->CanBeMarkedAsRead) return;
    const auto id = Offer().Get(AppModel::ReadUser())->OfferId;
    Service<OffersLog>()->Add(id, state, location, {_data->TabId, _data->Position, clickedMore});
}

void TriggerPopupContext::Initialize(const UserReadGuard& user) {
    const auto& offer = CurrentState->Offer.Get(user);
    if (!offer) return ClosePopup();
    const auto data = New<OfferData>(user, offer);
    data->OnExpired = {this, &TriggerPopupContext::ClosePopup};
    OfferInfo->Set(data);
}

void TriggerPopupContext::OnOfferBuy() {
    const Ref<PromotionPackContext> offer = OfferInfo;  // keeps the context alive after the popup has closed
    CloseImmediately();
    offer->OnGetPackFrom(ExposureLocation::Popup);
}

void PromotionPackFormContext::Initialize(const UserReadGuard& user) {
    TitleText.SetLocalizedValue("forms-aggressivePackForm-title");
    const auto offer = CurrentState ? CurrentState->PromotionOffer.Get(user) : nullptr;
    if (offer) _boughtBefore = offer->BoughtCount;
}

void PromotionPackFormContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Promotions().OnChanged);
    Subscriber.Enable(AppModel::Payments().OnPurchasesValidated);
    Subscriber.Enable(AppModel::Payments().OnProductsChange);
}

void PromotionPackFormContext::OnEnabled() {
    _purchases.Subscribe(AppModel::Payments().OnPurchasesSuccessful,
                         [](const UserReadGuard&) { AppViewModel::Forms()->Leave(); });
}

/// Shows the complete content of an offer. Closes all screens when the player has bought the offer or when it has
/// ended.
void PromotionPackFormContext::Refresh(const UserReadGuard& user) {
    if (!CurrentState) return;
    const auto& offer = CurrentState->PromotionOffer.Get(user);
    const auto currentOffer = user.Promotions().GetOffer(offer->OfferId);
    const bool hasEnded = !currentOffer || !currentOffer->IsActive();
    // The store doesn't always report a purchase. So compare `BoughtCount` with its value when the screen opened.
    const bool isBought = !hasEnded && currentOffer->BoughtCount > _boughtBefore;
    const bool isLimitExceeded = !hasEnded && currentOffer->BoughtCount > currentOffer->UsageCount;
    if (hasEnded || isBought || isLimitExceeded) return AppViewModel::Forms()->Leave();
    const auto data = New<OfferData>(user, offer);
    data->IsDetailedView = true;
    data->ColorIndex = CurrentState->ColorIndex;
    data->OnExpired = [] { AppViewModel::Forms()->Leave(); };
    Pack->Set(data);
}

}
