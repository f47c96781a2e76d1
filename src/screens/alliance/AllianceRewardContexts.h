#pragma once

#include "screens/controls/AvatarContexts.h"
#include "screens/controls/InputControls.h"
#include "screens/forms/AllianceStates.h"
#include "screens/rewards/TrophyItemContext.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class AllianceAchievementBonusInfo;
class AllianceAchievementLevelInfo;
class AllianceAchievementType;
class AllianceActivityBonusInfo;

/// A row with the reward for a certain level of activity.
class AllianceActivityRewardItemContext : public Context {
    VANTREL_OBJECT(AllianceActivityRewardItemContext)
public:
    struct State {
        Ref<const AllianceActivityBonusInfo> BonusInfo;
        /// The alliance gets this reward if its activity is between `BonusInfo->RequiredActivityPercent` and
        /// `MaxPercent`. Above `MaxPercent`, it gets a better reward.
        int32_t MaxPercent = 100;
        /// True if the alliance gets this reward for its current activity.
        bool IsActive = false;
    };
    StringProperty ClanActivityRange;
    Child<AllianceActivityContext> ClanActivity;
    BoolProperty IsActive;
    Child<ContextList<TrophyItemContext>> TrophyItems;

    void Set(const UserReadGuard& user, const State& state);
};

/// The screen with the rewards for active alliances. The rewards depend on the number of members.
class AllianceActivityRewardFormContext : public FormContextBase {
    VANTREL_OBJECT(AllianceActivityRewardFormContext)
public:
    Child<AllianceActivityContext> TodayActivityContext, YesterdayActivityContext;
    BoolProperty IsTodayActivityExist, IsYesterdayActivityExist;
    IntProperty AllianceMembersCount;
    /// Time until the end of the day. Then the alliance's activity of the day is final, and decides about the reward.
    StringProperty TimerValue;
    Child<DropDownContext> DropDownMenu;
    Child<ContextList<AllianceActivityRewardItemContext>> RewardItems;

    AllianceActivityRewardFormContext() { DropDownMenu->OnItemSelected.Subscribe(_onSelected); }

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    List<int32_t> _sizes;  // smallest numbers of members for which the rewards change
    const Action<> _onSelected{this, &AllianceActivityRewardFormContext::MarkAsDirty};
};

/// The popup with yesterday's reward for the alliance's activity. Closing the popup also collects the reward. If the
/// player's stores are too small, another popup asks whether to collect it anyway.
class AllianceActivityRewardPopupContext : public PopupContextRefreshableBase {
    VANTREL_OBJECT(AllianceActivityRewardPopupContext)
public:
    Child<AllianceActivityContext> AllianceActivityInfo;
    IntProperty AllianceMembersCount;
    Child<ContextList<TrophyItemContext>> RewardsList;

    void OnOk();
    void OnClosed() override;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    /// Collects the reward and returns true. If the player's stores are too small for it, returns false, and a popup
    /// asks whether to collect the reward anyway and lose the part that doesn't fit. Also returns false if there is no
    /// reward or if this function was already called.
    bool Claim();

    bool _isClaimed = false;
};

/// Shows an achievement of an alliance with the rewards for the alliance and for the player.
class AllianceAchievementPopupContext : public PopupContextRefreshable<AllianceAchievementPopupState> {
    VANTREL_OBJECT(AllianceAchievementPopupContext)
public:
    StringProperty Title, LevelText, DescriptionText, CommonRewardCurrent, CommonRewardNext, PersonalReward,
        ProgressTitle, ProgressText;
    IntProperty TypeId, Level;
    DoubleProperty ProgressValue;
    BoolProperty ShowProgress, ShowRewardButton;

    void GetReward();

protected:
    bool NullableState() const override { return false; }
    void Refresh(const UserReadGuard& user) override;

private:
    void SetProgress(const AllianceAchievementType& type, const AllianceAchievementLevelInfo& nextLevel);
};

}
