#pragma once

#include "screens/controls/TimeControls.h"
#include "screens/forms/VipStates.h"
#include "screens/vip/DailyLoyaltyContext.h"
#include "screens/vip/DailyRewardTabContext.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/TabsContext.h"

namespace vantrel {

/// A level on the bar that shows the player's VIP points.
class VipProgressItemContext : public Context {
    VANTREL_OBJECT(VipProgressItemContext)
public:
    struct Params {
        int32_t Level;
        int32_t Points;
        bool IsAchieved;
    };
    IntProperty Level, RangeValue;
    BoolProperty AchievedLevel;

    void Set(const Params& params);
};

/// The tab with the player's VIP level, points and remaining VIP time.
class VipInfoControlContext : public RefreshableContext {
    VANTREL_OBJECT(VipInfoControlContext)
    IntProperty VipLevel, VipPoints;
    BoolProperty MaxLevelAchieved;
    IntProperty NextVipLevelPoints;  // points that are missing for the next level
    /// The player's level from which on VIP levels are possible. 0 if the player has already reached it.
    IntProperty RequiredUserLevel;
    FloatProperty ProgressValue;     // progress through all levels
    Child<ContextList<VipProgressItemContext>> VipRangeList;
    StringProperty NextEnterPoints, DaysInSeries;
    BoolProperty VipStatusActive, CanActivate;
    Child<CountdownTimerContext> StatusActivationTime;

    void GetPointsHandler();
    void ActivateStatusHandler();
    void ExplanationVipStatusClickHandler();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

/// The screen with the player's VIP status and the daily rewards.
class VipStatusContext : public FormContext<VipStatusState> {
    VANTREL_OBJECT(VipStatusContext)
    Child<VipInfoControlContext> VipInfoControl;
    Child<DailyLoyaltyControlContext> DailyLoyaltyInfoControl;
    Child<DailyRewardTabContext> DailyReward;
    /// The tabs are in the order of `VipStatusTab`.
    Child<TabsContext> Tabs{std::initializer_list<Ref<Context>>{VipInfoControl, DailyLoyaltyInfoControl, DailyReward}};
    BoolProperty VipEnabled, DailyLoyaltyEnabled, NoviceProgramEnabled;
    IntProperty UnclaimedPrizesCount;  // in the calendar

protected:
    void SetUp() override { Tabs->OnTabIndexChange.Subscribe({this, &VipStatusContext::OnTabChange}); }
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void OnTabChange();
};

}
