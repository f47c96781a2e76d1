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

/// An offer, and how a list shows it. The context that fits comes with it.
class OfferData : public Implements<Object, ITypedContextData> {
    VANTREL_SHOWN
public:
    OfferData(const UserReadGuard& user, const Ref<UserPromotionOffer>& offer);

    const UserRef<UserPromotionOffer> Offer;
    /// With all that it has.
    bool IsDetailedView = false;
    /// Whether the server hears what the player does with it.
    bool CanBeMarkedAsRead = true;
    int32_t ColorIndex = 0;
    int32_t TabId = 0;
    std::optional<int32_t> Position;  // from 1
    Action<> OnExpired;

private:
    const bool _isRetentionPack;
};

VANTREL_ENUM(OfferIndicator, int32_t, None = 0, New = 1, Special = 2)

/// An offer that the player can buy, with what it gives.
class PromotionPackContext : public RefreshableContext {
    VANTREL_OBJECT(PromotionPackContext)
public:
    StringProperty Title, Description;
    /// A bundle of the promotion content, "" for none.
    StringProperty BannerName;
    IntProperty ColorIndex;
    IntProperty IndicatorIndex;
    /// What happened to the player, that he gets this offer: a `TriggerEventType`, or 0.
    IntProperty TriggerEventTypeId;
    Child<CountdownTimerContext> Timer;

    Child<ContextList<TrophyItemContext>> SpecialItems, Items;
    /// There is more than a list has room for.
    BoolProperty CanShowDetail;
    StringProperty TotalAttack, TotalRecon, TotalDefence;  // of its troops
    StringProperty FortificationLevel, ItemsDefence, ItemsDefenceBonus;  // of its fortifications
    IntProperty CurrencyType;                  // 0: gold, 1: topazes
    IntProperty Amount;                        // of that
    StringProperty TotalItemsWorth, Total;     // in that
    StringProperty TotalBonusPercents;

    StringProperty Price, PriceNote, OldPrice, DiscountPercents, ClientDiscountPercents, BlueLightPoints;
    IntProperty PurchasesLeftCount;

    void Set(const Ref<OfferData>& data);

    void OnGetPack() { OnGetPackFrom(ExposureLocation::Bank); }
    void OnGetPackFrom(ExposureLocation location);
    virtual void OnShowMore();
    /// The player has seen it.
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
    /// The store has sold it.
    virtual void OnBought() {}

    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void SetItems(const UserReadGuard& user, const UserPromotionOffer& offer, const Ref<UnitedPrize>& prize);
    void SetFortifications(const UserReadGuard& user, const UserPromotionOffer& offer);
    void SetPowers(const UserReadGuard& user, const Ref<UnitedPrize>& prize);
    void SetWorth(const UserPromotionOffer& offer, const Ref<UnitedPrize>& prize);

    Ref<OfferData> _data;
    Ref<IapProduct> _product;
    /// Something of it would be of no use to the player, and isn't shown.
    bool _hidesItems = false;
};

/// An offer that fits to what has happened to the player, as soon as there is one.
class TriggerPopupContext : public PopupContextRefreshable<TriggerState> {
    VANTREL_OBJECT(TriggerPopupContext)
    Child<PromotionPackContext> OfferInfo;

    void OnMarkAsRead() { OfferInfo->OnMarkAsReadIn(ExposureLocation::Popup); }
    void OnOfferBuy();

protected:
    bool NullableState() const override { return false; }
    void Initialize(const UserReadGuard& user) override;
};

/// All that one offer has.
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
