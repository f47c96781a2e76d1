#pragma once

#include "screens/rewards/TrophyItemContext.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class LoyaltyProgramDay;
class UserPrize;

/// A day in the calendar with its reward. A tap collects the reward.
class DailyLoyaltyItemContext : public Context {
    VANTREL_OBJECT(DailyLoyaltyItemContext)
public:
    IntProperty Day;
    BoolProperty IsReached, CanClaim, IsClaimed;
    /// True after the player has claimed the reward, until the calendar closes.
    BoolProperty IsJustClaimed;
    Child<ContextList<TrophyItemContext>> Rewards;

    void Set(const UserReadGuard& user, const Ref<const LoyaltyProgramDay>& day);
    void Click();

protected:
    void OnDisabled() override { IsJustClaimed.Set(false); }

private:
    Ref<const UserPrize> _prize;
};

/// The tab with the rewards for playing every day.
class DailyLoyaltyControlContext : public RefreshableContext {
    VANTREL_OBJECT(DailyLoyaltyControlContext)
    Child<ContextList<DailyLoyaltyItemContext>> Days;
    IntProperty CurrentDayIndex{-1};  // starts at 0; the list scrolls to this day

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void OnDisabled() override { CurrentDayIndex.Set(-1); }
};

}
