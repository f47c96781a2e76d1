#pragma once

#include "screens/controls/TimeControls.h"
#include "screens/rewards/TrophyItemContext.h"

namespace vantrel {

class LoyaltyProgramDay;

VANTREL_ENUM(DailyChestState, int32_t, NotAvailable = 1, EarnedToday = 2, Earned = 3)

/// The chest of one day.
class DailyRewardChestItem : public Context {
    VANTREL_OBJECT(DailyRewardChestItem)
public:
    struct Params {
        Ref<const LoyaltyProgramDay> Day;
        int32_t Number;  // day of the week, starting at 1
        DailyChestState State;
        std::optional<DateTime> AvailableFrom;
        Action<int32_t> OnSelect;
    };
    IntProperty DayNumber;
    IntProperty ChestKind;  // starts at 0, contains a `DailyRewardKind`
    IntProperty ChestState;
    BoolProperty Selected;
    BoolProperty IsSpecial;
    /// True if the chest opens with an animation, because the player has just got it.
    BoolProperty IsAnimationNeeded;
    /// The address of the picture for a chest of the kind `Final`, or "" for all other chests.
    StringProperty SpecialChestImage;
    Child<CountdownTimerContext> Timer;
    StringProperty ChestContentDescription;
    Child<ContextList<TrophyItemContext>> Reward;

    void Set(const UserReadGuard& user, const Params& params);
    void UpdateSelection(int32_t index);
    void OnClick() { _onSelect.SafeInvoke(DayNumber - 1); }

private:
    Action<int32_t> _onSelect;
};

/// The tab with daily chests for new players. They get one on each day on which they play, for several weeks. The tab
/// shows the current week.
class DailyRewardTabContext : public RefreshableContext {
    VANTREL_OBJECT(DailyRewardTabContext)
public:
    Child<ContextList<DailyRewardChestItem>> Chests;
    IntProperty CurrentWeekNumber, WeeksCount;  // start at 1
    // Summary of all chests of this week.
    StringProperty PackName, PackContent, PackReward;  // `PackReward` is an amount of gold
    StringProperty CurrentBanner, NextWeekBanner;      // addresses of pictures, or ""
    /// Congratulates the player who has all chests of this week, and names the next week. "" if the player doesn't have
    /// all of them yet.
    StringProperty PromoText;
    /// The names of the following weeks.
    StringProperty Weeks;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void OnDisabled() override { _showsNewReward = false; }

private:
    void Select(int32_t index);
    void SetTexts(const UserReadGuard& user, bool isWeekCompleted);

    /// True if there was a new reward when the player opened this tab. The reward keeps its "new" look while the tab is
    /// open.
    bool _showsNewReward = false;
};

}
