#include "model/player/UserThread.h"

#include "base/Exception.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceLoader.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/market/ClanPurchaseWrapper.h"
#include "model/market/PromotionOfferManager.h"
#include "model/market/UserPromotionWrapper.h"
#include "model/player/Normalizer.h"
#include "model/player/UserEditGuard.h"
#include "model/quests/PeriodicQuestWrapper.h"
#include "model/quests/QuestWrapper.h"
#include "platform/analytics/AdvertisingManager.h"
#include "system/Clock.h"
#include "system/System.h"

namespace vantrel {

static constinit Logger Log("UserThread");

static int64_t Milliseconds() { return System::Clock().Elapsed().Ticks() / TimeSpan::TicksPerMillisecond; }

void UserThread::SetUp() {
    _alliance = New<AllianceLoader>();
    _timer = IntervalTimerCreator::Create(Action<>(this, &UserThread::Tick), TickMs);
}

void UserThread::SetSuspended(bool suspended) {
    _suspended = suspended;
    if (suspended) return _timer->Stop();
    _refreshTimeMs = Never;
    _timer->Start();
}

void UserThread::Dispose() {
    _timer->Dispose();
    if (const auto cmd = _refreshCmd.Load()) {
        _refreshCmd.Store(nullptr);
        cmd->Abort();
    }
    Log.Info("Disposed");
}

void UserThread::Tick() {
    if (_suspended) return;
    try {
        TryStartRefresh();
        auto user = AppModel::EditUser();
        Normalizer::Normalize(user);
        user.Quests().Refresh();
        user.PeriodicQuests().Refresh();
        user.Promotions().Refresh();
        user.ClanPurchase().Refresh();
        _alliance->Refresh(user);
        user.Alliance().City().Refresh();
        AppModel::Promotions().Process();
        AppModel::Advertising().TryTrackIngameTime();
    } catch (...) {
        Log.Error("User thread excpetion", ExceptionRef::Current());
    }
}

void UserThread::TryStartRefresh() {
    if (!MakeAutoRefreshCmd || !_autoRefreshEnabled || !_autoRefreshAllowed || _refreshCmd.Load()) return;
    const int64_t now = Milliseconds();
    const int64_t last = _refreshTimeMs;
    if (last != Never && now - last < AutoRefreshRetryTimeoutMs) return;

    const auto cmd = MakeAutoRefreshCmd({this, &UserThread::OnRefreshOk}, {this, &UserThread::OnRefreshError},
                                        {this, &UserThread::OnRefreshOver});
    _refreshCmd.Store(cmd);
    _refreshTimeMs = now;
    cmd->Execute();
}

void UserThread::OnRefreshOk() { _refreshTimeMs = Never; }
void UserThread::OnRefreshError() { _refreshTimeMs = Milliseconds(); }
void UserThread::OnRefreshOver() { _refreshCmd.Store(nullptr); }

Ref<IUserThread> MakeUserThread(bool autoRefreshEnabled) { return New<UserThread>(autoRefreshEnabled); }

}
