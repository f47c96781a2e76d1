#pragma once

#include <algorithm>

#include "screens/bank/PromotionPackContext.h"

namespace vantrel {

/// Packs that are bought, or taken, once and then give a prize on each of some days.
class RetentionPacks {
public:
    /// Until the player may take that day's prize, counted from 0; "" when he needn't wait.
    static String GetWaitingTime(const UserReadGuard& user, const UserPromotionOffer& offer, int32_t day);
    static bool CanClaim(const UserReadGuard& user, const UserRef<UserPromotionOffer>& offer);
    /// The first prize comes by itself, once a pack is bought.
    static void TakeFirst(const UserReadGuard& user);
    /// Before the player leaves, who may have forgotten it.
    static void ClaimAndLeave(const UserRef<UserPromotionOffer>& offer, Action<> leave);
};

/// Such a pack in the bank's list, with all its prizes together.
class RetentionPackOfferContext : public PromotionPackContext {
    VANTREL_OBJECT(RetentionPackOfferContext)
    BoolProperty IsFree, IsBought, CanClaim;  // free: to be taken for nothing
    /// The next one to take, from 1.
    IntProperty CurrentDayNumber;
    IntProperty TotalDaysNumber;
    StringProperty RewardTime;

    void OnClaimReward();
    void OnGetFreePack();
    void OnShowMore() override;

protected:
    Ref<UnitedPrize> GetPrize(const UserPromotionOffer& offer) const override;
    bool Hides(const UserReadGuard& user, TrophyTypes type, const Ref<const BlackMarketItem>& item,
               int32_t count) const override;
    int32_t ItemsLimit(const UserPromotionOffer&) const override { return 7; }
    void OnBought() override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void ShowDays() const;
};

VANTREL_ENUM(RetentionDayState, int32_t, Unavailable = 0, Selected = 1, Available = 2, Claimed = 3)

/// One of the days.
class RetentionPackDayContext : public RefreshableContext {
    VANTREL_OBJECT(RetentionPackDayContext)
public:
    struct State {
        UserRef<UserPromotionOffer> Offer;
        int32_t DayIndex;
        Action<int32_t> OnChangeDay;
    };
    IntProperty Day;  // from 1
    IntProperty StateIndex;
    BoolProperty IsCurrentDay;
    StringProperty RewardAvailabilityTimer;
    Child<ContextList<TrophyItemContext>> Items;

    void Set(const State& state);
    void SetSelected(const UserReadGuard& user, bool isSelected);
    void OnClick() { _state.OnChangeDay.SafeInvoke(_state.DayIndex); }

protected:
    void Subscribe(const UserReadGuard& user) override { Subscriber.EnableOnNormalized(user); }
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    State _state{};
    bool _isSelected = false;
};

/// All days of a pack. The player buys it here and takes its prizes.
class RetentionPackContext : public FormContext<RetentionPackState> {
    VANTREL_OBJECT(RetentionPackContext)
    Child<ContextList<RetentionPackDayContext>> Days;
    /// The selected one, from 0. The view may change it.
    IntProperty CurrentDayIndex;
    BoolProperty ShowPreviousDay, ShowNextDay;
    BoolProperty IsFree, IsBought, CanClaim;
    StringProperty Header, TotalItemsWorth, DiscountPercents, Price, PriceNote, OldPrice;
    Child<CountdownTimerContext> Timer;

    void OnNextDayClick() { SelectDay(CurrentDayIndex + 1); }
    void OnPrevDayClick() { SelectDay(CurrentDayIndex - 1); }
    void OnClaimReward();
    void OnGetPack();
    void OnGetFreePack();
    void Close() override;
    void OnBackClick() override;

protected:
    void SetUp() override { CurrentDayIndex.OnChange.Subscribe({this, &RetentionPackContext::OnDayChange}); }
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void SelectDay(int32_t index) { CurrentDayIndex.Set(std::max(std::min(index, Days->Count() - 1), 0)); }
    void OnDayChange();
    void OnBought();
    void ShowSelection(const UserReadGuard& user);
    UserRef<UserPromotionOffer> Offer() const {
        return CurrentState ? CurrentState->Offer : UserRef<UserPromotionOffer>();
    }

    Ref<IapProduct> _product;
};

/// The pack that costs nothing and that the player got first.
class FreeRetentionPackContext : public FormContextBase {
    VANTREL_OBJECT(FreeRetentionPackContext)
    Child<RetentionPackOfferContext> Offer;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
