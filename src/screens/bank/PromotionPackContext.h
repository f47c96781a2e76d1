#pragma once

#include "model/market/PromotionCommands.h"
#include "screens/controls/TimeControls.h"
#include "screens/forms/BankStates.h"
#include "screens/forms/NoticeStates.h"
#include "screens/rewards/TrophyItemContext.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/containers/ITypedContextData.h"

namespace vantrel {

class IapProduct;
class UnitedPrize;

/// An offer with settings for showing it in a list. `RetentionPackOfferContext` shows packs with daily rewards, and
/// `PromotionPackContext` shows all others.
class OfferData : public Implements<Object, ITypedContextData> {
    VANTREL_SHOWN
public:
    OfferData(const UserReadGuard& user, const Ref<UserPromotionOffer>& offer);

    const UserRef<UserPromotionOffer> Offer;
    /// True to show all items of the offer.
    bool IsDetailedView = false;
    /// True if the server should be informed about what the player does with the offer.
    bool CanBeMarkedAsRead = true;
    int32_t ColorIndex = 0;
    int32_t TabId = 0;
    std::optional<int32_t> Position;  // starts at 1
    Action<> OnExpired;

private:
    const bool _isRetentionPack;
};

VANTREL_ENUM(OfferIndicator, int32_t, None = 0, New = 1, Special = 2)

/// Shows an offer that the player can buy, with its content.
class PromotionPackContext : public RefreshableContext {
    VANTREL_OBJECT(PromotionPackContext)
public:
    StringProperty Title, Description;
    /// The name of the asset bundle with the banner, or "" if the offer has none.
    StringProperty BannerName;
    IntProperty ColorIndex;
    IntProperty IndicatorIndex;
    /// The event in the game that has caused this offer. Contains a `TriggerEventType`, or 0.
    IntProperty TriggerEventTypeId;
    Child<CountdownTimerContext> Timer;

    Child<ContextList<TrophyItemContext>> SpecialItems, Items;
    /// True if the list doesn't show all items of the offer.
    BoolProperty CanShowDetail;
    StringProperty TotalAttack, TotalRecon, TotalDefence;  // strength of the troops in the offer
    StringProperty FortificationLevel, ItemsDefence, ItemsDefenceBonus;  // defence from the fortifications in the offer
    IntProperty CurrencyType;                  // 0: gold, 1: topazes
    IntProperty Amount;                        // amount of this currency
    StringProperty TotalItemsWorth, Total;     // worth in this currency
    StringProperty TotalBonusPercents;

    StringProperty Price, PriceNote, OldPrice, DiscountPercents, ClientDiscountPercents, BlueLightPoints;
    IntProperty PurchasesLeftCount;

    void Set(const Ref<OfferData>& data);

    void OnGetPack() { OnGetPackFrom(ExposureLocation::Bank); }
    void OnGetPackFrom(ExposureLocation location);
    virtual void OnShowMore();
    /// Informs the server that the player has seen the offer.
    void OnMarkAsRead() { OnMarkAsReadIn(ExposureLocation::Bank); }
    void OnMarkAsReadIn(ExposureLocation location) { Log(PromotionOfferStateId::IsRead, location); }

protected:
    bool HasOffer() const noexcept { return _data != nullptr; }
    const UserRef<UserPromotionOffer>& Offer() const { return _data->Offer; }
    void Log(PromotionOfferStateId state, ExposureLocation location, bool clickedMore = false) const;

    virtual Ref<UnitedPrize> GetPrize(const UserPromotionOffer& offer) const;
    virtual bool Hides(const UserReadGuard& user, TrophyTypes type, const Ref<const BlackMarketItem>& item,
                       int32_t count) const;
    virtual int32_t ItemsLimit(const UserPromotionOffer& offer) const;
    /// Called after a successful purchase.
    virtual void OnBought() {}

    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void SetPrices(const UserReadGuard& user, const UserPromotionOffer& offer);
    void SetItems(const UserReadGuard& user, const UserPromotionOffer& offer, const Ref<UnitedPrize>& prize);
    void SetFortifications(const UserReadGuard& user, const UserPromotionOffer& offer);
    void SetPowers(const UserReadGuard& user, const Ref<UnitedPrize>& prize);
    void SetWorth(const UserPromotionOffer& offer, const Ref<UnitedPrize>& prize);

    Ref<OfferData> _data;
    Ref<IapProduct> _product;
    /// True if some items are hidden because the player couldn't use them.
    bool _hidesItems = false;
};

/// A popup with an offer that matches a recent event in the game.
class TriggerPopupContext : public PopupContextRefreshable<TriggerState> {
    VANTREL_OBJECT(TriggerPopupContext)
    Child<PromotionPackContext> OfferInfo;

    void OnMarkAsRead() { OfferInfo->OnMarkAsReadIn(ExposureLocation::Popup); }
    void OnOfferBuy();

protected:
    bool NullableState() const override { return false; }
    void Initialize(const UserReadGuard& user) override;
};

/// The screen with the complete content of one offer.
class PromotionPackFormContext : public FormContext<PromotionPackState> {
    VANTREL_OBJECT(PromotionPackFormContext)
    Child<PromotionPackContext> Pack;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void OnEnabled() override;
    void OnDisabled() override { _purchases.Unsubscribe(); }

private:
    EventSubscriber _purchases;
    int32_t _boughtBefore = 0;
};

}
