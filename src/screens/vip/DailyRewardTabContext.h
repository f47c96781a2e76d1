#pragma once

#include "screens/controls/TimeControls.h"
#include "screens/rewards/TrophyItemContext.h"

namespace vantrel {

class LoyalityProgramDay;

VANTREL_ENUM(DailyChestState, int32_t, NotAvailable = 1, EarnedToday = 2, Earned = 3)

/// The chest of one day.
class DailyRewardChestItem : public SimpleContext {
    VANTREL_OBJECT(DailyRewardChestItem)
public:
    struct Params {
        Ref<const LoyalityProgramDay> Day;
        int32_t Number;  // in the week, from 1
        DailyChestState State;
        std::optional<DateTime> AvailableFrom;
        Action<int32_t> OnSelect;
    };
    IntProperty DayNumber;
    IntProperty ChestKind;  // from 0, a `DailyRewardKind`
    IntProperty ChestState;
    BoolProperty Selected;
    BoolProperty IsSpecial;
    /// It opens before the player's eyes.
    BoolProperty IsAnimationNeeded;
    /// In place of that of its kind, "" for none.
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

/// A new player gets a chest on each day that he plays, for some weeks, of which this one is shown.
class DailyRewardTabContext : public RefreshableContext {
    VANTREL_OBJECT(DailyRewardTabContext)
public:
    Child<ContextList<DailyRewardChestItem>> Chests;
    IntProperty CurrentWeekNumber, WeeksCount;  // from 1
    // Of this week, all its chests together.
    StringProperty PackName, PackContent, PackReward;  // the last is gold
    StringProperty CurrentBunner, NextWeekBanner;      // where pictures are, "" for none
    /// Praises the player, or tells what follows; "" as long as chests are missing.
    StringProperty PromoText;
    /// The names of those that follow.
    StringProperty Weeks;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void OnDisabled() override { _showsNewReward = false; }

private:
    void Select(int32_t index);
    void SetTexts(const UserReadGuard& user, bool isWeekCompleted);

    /// It stays the new one as long as the player looks at it.
    bool _showsNewReward = false;
};

}
