#include "screens/vip/MainSceneVipContexts.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/config/StaticData.h"
#include "model/config/StaticVipData.h"
#include "model/market/DailyRewardWrapper.h"
#include "model/market/TrackNewDayCmd.h"
#include "model/market/VipWrapper.h"
#include "model/notifications/LocalNotificationManager.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserEditGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"
#include "screens/controls/PopupQueue.h"
#include "screens/forms/VipStates.h"
#include "screens/scene/AutoOpenQueries.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(MainSceneVipContext, RefreshableContext)
VANTREL_TYPE(MainSceneLoyaltyProgram, RefreshableContext)

/// The first reward opens this long after the tutorial, so that the player can first do something without instructions.
static constexpr int32_t SecondsAfterTutorial = 30;

void MainSceneVipContext::Initialize(const UserReadGuard& user) { _level = user.Vip().VipLevel(); }
void MainSceneVipContext::Subscribe(const UserReadGuard& user) { Subscriber.Enable(user.Vip().VipLevelChanged); }

/// Queues a popup when the player has reached a new VIP level.
void MainSceneVipContext::Refresh(const UserReadGuard& user) {
    if (!Features()->Vip->IsEnabled(user)) return;
    const int32_t level = user.Vip().VipLevel();
    // The level can also decrease if the server refuses a purchase. Show the popup only for a higher level.
    const bool hasRisen = level > _level;
    _level = level;
    const bool hasRisenOnSignIn = std::exchange(AppModel::EditUser().Vip().LevelUpOnSignIn, false);
    if (!hasRisen && !hasRisenOnSignIn) return;
    const auto info = StaticData::Current()->VipData->GetVipLevelInfo(level);
    if (!info) return;
    const auto isStillReached = [level] { return AppModel::ReadUser().Vip().VipLevel() >= level; };
    auto& queue = PopupQueue::Instance();
    // If a popup for a lower level is still waiting, the new popup replaces it.
    queue.Withdraw(PopupType::VipLevelUpPopup, [](const Object&) { return true; });
    queue.Enqueue(New<VipLevelUpState>(info), PopupQueueLayerId::ModalPopups, isStillReached);
}

bool MainSceneLoyaltyProgram::HasNewReward(const UserReadGuard& user) const {
    const auto dates = user.DailyReward().GetPrizeReceivedDates();
    return user.DailyReward().Enabled() && !dates.IsNullOrEmpty() && dates.Last() != _lastShown &&
           dates.Last().Date() == user.Normalization().Time().Date() && dates.Last() >= user.Stats().LastSignInTime();
}

void MainSceneLoyaltyProgram::NoteShown(const UserReadGuard& user) {
    _lastShown = user.DailyReward().GetPrizeReceivedDates().Last();
}

void MainSceneLoyaltyProgram::Subscribe(const UserReadGuard& user) {
    if (!Features()->DailyReward->Enabled) return;
    Subscriber.EnableOnNormalized(user);
}

/// From now on, opens the daily reward whenever the server sends a new one during the game. A reward that comes with
/// the sign-in is opened by `AutoOpenQueries` instead.
void MainSceneLoyaltyProgram::OnEnabled() {
    if (!AppModel::IsActive()) return;  // the session has ended while the scene was loading
    _events.Subscribe(AppModel::ReadUser().DailyReward().OnChanged, {this, &MainSceneLoyaltyProgram::Open});
}

bool MainSceneLoyaltyProgram::IsDue(const UserReadGuard& user) const {
    return !_tutorialEnd && AutoOpenQueries::IsAllowed(user) && user.DailyReward().IsNoviceProgramActive() &&
           HasNewReward(user);
}

void MainSceneLoyaltyProgram::Open(const UserReadGuard& user) {
    // The queue waits until the player isn't busy. Just before it opens the screen, it calls `IsDue` again, because the
    // player may have seen the reward meanwhile.
    if (!IsDue(user)) return;
    PopupQueue::Instance().Enqueue(New<VipStatusState>(VipStatusTab::NoviceDailyReward),
                                   [self = Ref(this)] { return self->IsDue(AppModel::ReadUser()); });
}

/// Opens the daily reward some time after the end of the tutorial. If a new day begins during the game, reports this to
/// the server, which then sends the next reward.
void MainSceneLoyaltyProgram::RefreshOnNormalized(const UserReadGuard& user) {
    const auto now = user.Normalization().Time();
    const bool isInTutorial = !AutoOpenQueries::IsAllowed(user);
    if (isInTutorial) {
        _tutorialEnd = now;
    } else if (_tutorialEnd && now >= _tutorialEnd->AddSeconds(SecondsAfterTutorial)) {
        _tutorialEnd = std::nullopt;
        Open(user);
    }
    const auto today = now.Date();
    const bool isNewDay = today > std::max(user.Stats().LastSignInTime().Date(), _reportedDay);
    if (!isNewDay || !_newDayRequest->CanSend()) return;
    _newDayRequest->Send(New<TrackNewDayCmd>()->IfOk([self = Ref(this), today] {
        self->_reportedDay = today;
        self->WasOpened = false;
        // The sign-in has planned a reminder of today's reward. Replace it by one of tomorrow's reward.
        Service<ILocalNotificationManager>()->ScheduleNotifications(AppModel::ReadUser());
    }));
}

}
