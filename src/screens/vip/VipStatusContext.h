#pragma once

#include "screens/controls/TimeControls.h"
#include "screens/forms/VipStates.h"
#include "screens/vip/DailyLoyaltyContext.h"
#include "screens/vip/DailyRewardTabContext.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/TabsContext.h"

namespace vantrel {

/// A level on the bar with the player's points.
class VipProgressItemContext : public SimpleContext {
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

/// How far the player has come with his VIP status, and for how long it counts.
class VipInfoControlContext : public RefreshableContext {
    VANTREL_OBJECT(VipInfoControlContext)
    IntProperty VipLevel, VipPoints;
    BoolProperty MaxLevelAchieved;
    IntProperty NextVipLevelPoints;  // still missing
    FloatProperty ProgressValue;     // through all levels
    Child<ContextList<VipProgressItemContext>> VipRangeList;
    StringProperty NextEnterPoints, DaysInSerie;
    BoolProperty VipStatusActive, CanActivate;
    Child<CountdownTimerContext> StatusActivationTime;

    void GetPointsHandler();
    void ActivateStatusHandler();
    void ExplanationVipStatusClickHandler();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

/// The player's VIP status, and his prizes for playing each day.
class VipStatusContext : public FormContext<VipStatusState> {
    VANTREL_OBJECT(VipStatusContext)
    Child<VipInfoControlContext> VipInfoControl;
    Child<DailyLoyaltyControlContext> DailyLoyaltyInfoControl;
    Child<DailyRewardTabContext> DailyReward;
    /// By `VipStatusTab`.
    Child<TabsContext> Tabs{std::initializer_list<Ref<Context>>{VipInfoControl, DailyLoyaltyInfoControl, DailyReward}};
    BoolProperty DailyLoyaltyEnabled, NoviceProgramEnabled;

protected:
    void SetUp() override { Tabs->OnTabIndexChange.Subscribe({this, &VipStatusContext::OnTabChange}); }
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void OnTabChange();
};

}
