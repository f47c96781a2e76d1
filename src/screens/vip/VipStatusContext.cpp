/*
 * Copies the player's VIP data and the state of the daily rewards into properties that the screen
 * shows. In each context, `Subscribe` picks the change events to listen to, and `Refresh` computes
 * the properties again from the player's data. The click handlers leave the work to
 * `VipItemsHelper` or open another form. The form state's `TabToOpen` links the two directions of
 * the tab control: `Refresh` selects the tab from it, and `OnTabChange` writes the player's choice
 * back.
 */
#include "screens/vip/VipStatusContext.h"

#include "base/Register.h"
#include "model/config/StaticData.h"
#include "model/config/StaticVipData.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/DailyRewardWrapper.h"
#include "model/market/LoyaltyProgramWrapper.h"
#include "model/market/UserVipData.h"
#include "model/market/VipWrapper.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/vip/VipItemsHelper.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_TYPE(VipProgressItemContext, Context, FIELD(Level), FIELD(RangeValue), FIELD(AchievedLevel))
VANTREL_TYPE(VipInfoControlContext, RefreshableContext,
    FIELD(VipLevel), FIELD(VipPoints), FIELD(MaxLevelAchieved), FIELD(NextVipLevelPoints), FIELD(RequiredUserLevel),
    FIELD(ProgressValue), FIELD(VipRangeList), FIELD(NextEnterPoints), FIELD(DaysInSeries), FIELD(VipStatusActive),
    FIELD(CanActivate), FIELD(StatusActivationTime), METHOD(GetPointsHandler), METHOD(ActivateStatusHandler),
    METHOD(ExplanationVipStatusClickHandler))
VANTREL_TYPE(VipStatusContext, FormContextBase,
    HIDDEN(VipInfoControl), HIDDEN(DailyLoyaltyInfoControl), HIDDEN(DailyReward), FIELD(Tabs),
    FIELD(VipEnabled), FIELD(DailyLoyaltyEnabled), FIELD(NoviceProgramEnabled), FIELD(UnclaimedPrizesCount))

void VipProgressItemContext::Set(const Params& params) {
    Level.Set(params.Level);
    RangeValue.Set(params.Points);
    AchievedLevel.Set(params.IsAchieved);
}

void VipInfoControlContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Vip().VipActiveStateChanged);
    Subscriber.Enable(user.Vip().VipLevelChanged);
    // `Refresh` reads nothing from the black market itself. Only `CanActivateStatus`, which gets
    // the whole player data, can depend on its items.
    Subscriber.Enable(user.BlackMarket().ItemsChanged);
}

/// Returns how far the player has come through all VIP levels, from 0 to 1. Each level has an equal share of the
/// progress bar, although higher levels need more points.
static float GetProgress(int32_t points, const List<Ref<const VipLevelInfo>>& levels) {
    float reachedLevels = 0;
    int32_t levelStart = 0;
    // The levels must be sorted by ascending points, because each one starts where the previous
    // one ended. Example with levels at 100, 300 and 700 points: a player with 200 points has
    // passed one level and half of the second, (200 - 100) / (300 - 100), so the result is (1 +
    // 0.5) / 3 = 0.5.
    for (const auto& level : levels) {
        // A player with exactly the required points has reached the level. The divisor below is
        // positive as long as the first level needs more than 0 points.
        if (points < level->PointsToGet) {
            const float partOfLevel =
                static_cast<float>(points - levelStart) / static_cast<float>(level->PointsToGet - levelStart);
            return (reachedLevels + partOfLevel) / static_cast<float>(levels.Count());
        }
        ++reachedLevels;
        levelStart = level->PointsToGet;
    }
    // Also the result for an empty list, so there is no division by 0.
    return 1;
}

/// Shows the player's VIP level and points, and how long the VIP status is still active. Players get VIP points on each
/// day of playing, so also shows the number of such days in a row and the points for the next one.
void VipInfoControlContext::Refresh(const UserReadGuard& user) {
    const auto& vip = user.Vip();
    // Levels that need no points are left out. They would take a share of the bar without having
    // any length.
    const auto levels =
        StaticData::Current()->VipData->VipLevels.Where([](const auto& each) { return each->PointsToGet > 0; });
    VipLevel.Set(vip.VipLevel());
    VipPoints.Set(vip.VipPoints());
    // Compares levels and not points. The first match is the next level only because the list is
    // in ascending order. Null means that there is no higher level.
    const auto next = levels.FirstOrDefault([&](const auto& each) { return each->Level > vip.VipLevel(); });
    MaxLevelAchieved.Set(!next);
    NextVipLevelPoints.Set(next ? next->PointsToGet - vip.VipPoints() : 0);
    const int32_t requiredLevel = Features()->Vip->RequiredUserLevel;
    RequiredUserLevel.Set(user.Experience().Level() < requiredLevel ? requiredLevel : 0);
    // Without a next level the bar is full, whatever the points are.
    ProgressValue.Set(next ? GetProgress(vip.VipPoints(), levels) : 1);
    VipRangeList->Set(levels.Select([&](const auto& each) {
        return VipProgressItemContext::Params{each->Level, each->PointsToGet, each->Level <= vip.VipLevel()};
    }));
    NextEnterPoints.SetLocalizedValue("forms-vipStatus-vipInfoTab-NextEnterPointLabel", vip.VipPointsToAddNext());
    DaysInSeries.SetLocalizedValue("forms-vipStatus-vipInfoTab-DaysInARowWithDaysLabel", vip.DaysInSeries());
    const auto active = vip.ActiveState();
    VipStatusActive.Set(active != nullptr);
    CanActivate.Set(VipItemsHelper::CanActivateStatus(user));
    // Without an active status there is no end time, so the countdown gets an empty value.
    StatusActivationTime->Set(active ? std::optional(active->EndTime) : std::nullopt, DateFormatModes::ThreeValues,
                              {.IgnoreWeeks = true}, {this, &VipInfoControlContext::MarkAsDirty});
}

void VipInfoControlContext::GetPointsHandler() { VipItemsHelper::GetPoints(); }

void VipInfoControlContext::ActivateStatusHandler() { VipItemsHelper::ActivateStatus(); }

void VipInfoControlContext::ExplanationVipStatusClickHandler() {
    // Uses the level that the last `Refresh` stored, since no player data is passed to a click
    // handler.
    AppViewModel::Forms()->Open(New<VipStatusExplanationState>(VipLevel > 0));
}

void VipStatusContext::Subscribe(const UserReadGuard& user) {
    // Only the sources of the reward tabs are needed here. `VipInfoControlContext` subscribes to
    // the VIP events itself.
    Subscriber.Enable(user.DailyReward().OnChanged);
    Subscriber.Enable(user.LoyaltyProgram().OnChanged);
}

void VipStatusContext::Refresh(const UserReadGuard& user) {
    VipEnabled.Set(Features()->Vip->Enabled);
    DailyLoyaltyEnabled.Set(user.DailyReward().Enabled() || user.LoyaltyProgram().Enabled());
    NoviceProgramEnabled.Set(user.DailyReward().Enabled() && user.DailyReward().IsNoviceProgramActive());
    UnclaimedPrizesCount.Set(user.LoyaltyProgram().GetUnclaimedPrizesCount());
    // A reference, so the correction in the next line also changes the form state.
    // `DailyLoyaltyEnabled` must already be set at this point, because that line reads it.
    auto& tab = NotEmptyState()->TabToOpen;
    if (tab == VipStatusTab::DailyLoyalty && !DailyLoyaltyEnabled) tab = VipStatusTab::Vip;
    Tabs->SetTab(tab);
}

void VipStatusContext::OnTabChange() {
    // The cast is right only while `Tabs` and `VipStatusTab` have the same order.
    const VipStatusTab tab{Tabs->Index()};
    // Without this, the next `Refresh` would switch back to the tab with which the form was
    // opened.
    NotEmptyState()->TabToOpen = tab;
    // Both reward tabs share one title.
    TitleText.SetLocalizedValue(tab == VipStatusTab::Vip ? "forms-vipStatus-headerTitle"
                                                         : "forms-dailyLoyalty-headerTitle");
    if (tab != VipStatusTab::Vip) MainSceneManager::Scene()->DailyRewards->WasOpened = true;
}

}
