#pragma once

#include <algorithm>

#include "screens/bank/PromotionPackContext.h"

namespace vantrel {

/// Functions for packs that the player buys or receives once. Such a pack contains a reward for each of several days.
class RetentionPacks {
public:
    /// Returns the time until the player can take the reward of this day, or "" if it is available. The first day is 0.
    static String GetWaitingTime(const UserReadGuard& user, const UserPromotionOffer& offer, int32_t day);
    static bool CanClaim(const UserReadGuard& user, const UserRef<UserPromotionOffer>& offer);
    /// Takes the first reward of each pack that the player has bought or received, because it is available immediately.
    static void TakeFirst(const UserReadGuard& user);
    /// Calls `leave`, which leaves the current screen. If today's reward is still in the pack, takes it for the player.
    static void ClaimAndLeave(const UserRef<UserPromotionOffer>& offer, Action<> leave);
};

/// A pack with daily rewards, as one entry in the shop's list. The entry shows the items of all days together.
class RetentionPackOfferContext : public PromotionPackContext {
    VANTREL_OBJECT(RetentionPackOfferContext)
    BoolProperty IsFree, IsBought, CanClaim;  // `IsFree` means that the pack costs nothing
    /// The day of the next reward, starting at 1.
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

/// One day of a pack with daily rewards.
class RetentionPackDayContext : public RefreshableContext {
    VANTREL_OBJECT(RetentionPackDayContext)
public:
    struct State {
        UserRef<UserPromotionOffer> Offer;
        int32_t DayIndex;
        Action<int32_t> OnChangeDay;
    };
    IntProperty Day;  // starts at 1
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

/// The screen with all days of a pack. The player can buy the pack here and take its rewards.
class RetentionPackContext : public FormContext<RetentionPackState> {
    VANTREL_OBJECT(RetentionPackContext)
    Child<ContextList<RetentionPackDayContext>> Days;
    /// The index of the selected day, starting at 0. The view scrolls to this day.
    IntProperty CurrentDayIndex;
    BoolProperty ShowPreviousDay, ShowNextDay;
    BoolProperty IsFree, IsBought, CanClaim;
    StringProperty Header, TotalItemsWorth, DiscountPercents, Price, PriceNote, OldPrice;
    Child<CountdownTimerContext> Timer;
    BoolProperty ShowsTime;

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
    void ShowPrice(const UserPromotionOffer& offer);
    void ShowSelection(const UserReadGuard& user);
    UserRef<UserPromotionOffer> Offer() const {
        return CurrentState ? CurrentState->Offer : UserRef<UserPromotionOffer>();
    }

    Ref<IapProduct> _product;
};

/// The screen with a free pack. Shows the oldest one that the player hasn't taken yet.
class FreeRetentionPackContext : public FormContextBase {
    VANTREL_OBJECT(FreeRetentionPackContext)
    Child<RetentionPackOfferContext> Offer;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
