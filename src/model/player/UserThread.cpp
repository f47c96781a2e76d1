#include "model/player/UserThread.h"

#include "base/Exception.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceLoader.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/analytics/AdvertisingManager.h"
#include "model/market/PromotionOfferManager.h"
#include "model/player/FeatureWrapper.h"
#include "model/player/Normalizer.h"
#include "model/player/UserEditGuard.h"
#include "services/game/GameCmdCoordinator.h"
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
    _lastRefreshMs = Never;
    _timer->Start();
}

/// Stops the timer and the running request.
void UserThread::Dispose() {
    _timer->Dispose();
    if (const auto cmd = _refreshCmd.Load()) {
        _refreshCmd.Store(nullptr);
        cmd->Abort();
    }
    Log.Info("Disposed");
}

/// Runs one step of Tick(). An exception doesn't stop the other steps. If the step fails each time, only the first
/// exception is logged.
template <class Work>
void UserThread::RunStep(const char* step, Work work) {
    try {
        work();
        _failingSteps.Remove(step);
    } catch (...) {
        if (_failingSteps.Add(step)) Log.Error(Format("User thread exception: {0}", step), ExceptionRef::Current());
    }
}

/// Advances the player's state to the current time and requests changes from the server. Runs each second while the
/// player is signed in.
void UserThread::Tick() {
    if (_suspended) return;
    RunStep("AutoRefresh", [&] { TryStartRefresh(); });
    RunStep("EditUser", [&] {
        auto user = AppModel::EditUser();
        RunStep("Normalize", [&] { Normalizer::Normalize(user); });
        for (const auto& part : user.Parts()) RunStep(typeid(*part).name(), [&] { part->Refresh(); });
        RunStep("Alliance", [&] { _alliance->Refresh(user); });
        RunStep("AllianceCity", [&] { user.Alliance().City().Refresh(); });
        RunStep("PromotionOffers", [] { AppModel::Promotions().Process(); });
        RunStep("IngameTime", [] { AppModel::Advertising().TryTrackIngameTime(); });
    });
}

/// Requests the changes of the player's state from the server. Does nothing while another request or an action of the
/// player is running, during the logout, and for some time after a request has failed.
void UserThread::TryStartRefresh() {
    // `_autoRefreshAllowed` is false while an action of the player is running. `_refreshCmd` is the request that is
    // already running.
    const auto makeCommand = FindHook<MakeAutoRefreshCmd>();
    if (!makeCommand || !_autoRefreshEnabled || !_autoRefreshAllowed || _refreshCmd.Load()) return;
    // The request would contain the player's latest small actions. It can't start now, so these actions would be lost.
    if (GameCmdCoordinator::IsStartBlocked()) return;
    const int64_t now = Milliseconds();
    const int64_t lastRefresh = _lastRefreshMs;
    if (lastRefresh != Never && now - lastRefresh < AutoRefreshRetryTimeoutMs) return;

    const auto cmd = makeCommand({this, &UserThread::OnRefreshOk}, {this, &UserThread::OnRefreshError},
                                 {this, &UserThread::OnRefreshOver});
    _refreshCmd.Store(cmd);
    _lastRefreshMs = now;
    cmd->Execute();
}

void UserThread::OnRefreshOk() { _lastRefreshMs = Never; }
void UserThread::OnRefreshError() { _lastRefreshMs = Milliseconds(); }
void UserThread::OnRefreshOver() { _refreshCmd.Store(nullptr); }

VANTREL_HOOK(MakeUserThread,
             [](bool autoRefreshEnabled) -> Ref<IUserThread> { return New<UserThread>(autoRefreshEnabled); })

}
