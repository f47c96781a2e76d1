#pragma once

#include "screens/controls/AvatarContexts.h"
#include "screens/controls/InputControls.h"
#include "screens/forms/AllianceStates.h"
#include "screens/rewards/TrophyItemContext.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class AlianceAchievementBonusInfo;
class AllianceActivityBonusInfo;

/// What a day brings on which so many members were active.
class AllianceActivityRewardItemContext : public SimpleContext {
    VANTREL_OBJECT(AllianceActivityRewardItemContext)
public:
    struct State {
        Ref<const AllianceActivityBonusInfo> BonusInfo;
        /// Up to which it counts, in percent.
        int32_t MaxPercent = 100;
        /// That is how active the alliance is now.
        bool IsActive = false;
    };
    StringProperty ClanActivityRange;
    Child<AllianceActivityContext> ClanActivity;
    BoolProperty IsActive;
    Child<ContextList<TrophyItemContext>> TrophyItems;

    void Set(const UserReadGuard& user, const State& state);
};

/// The rewards for active alliances, by their size.
class AllianceActivityRewardFormContext : public FormContextBase {
    VANTREL_OBJECT(AllianceActivityRewardFormContext)
public:
    Child<AllianceActivityContext> TodayActivityContext, YesterdayActivityContext;
    BoolProperty IsTodayActivityExist, IsYesterdayActivityExist;
    IntProperty AllianceMembersCount;
    /// Until the day is over.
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
    List<int32_t> _sizes;  // from which on alliances get more
    const Action<> _onSelected{this, &AllianceActivityRewardFormContext::MarkAsDirty};
};

/// Yesterday's reward. However the popup is closed, that claims it.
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
    /// False when there is none, it has been claimed, or the player is asked first, as his stores are too small.
    bool Claim();

    bool _isClaimed = false;
};

/// What the alliance has achieved, and what the player gets for it.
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
};

}
