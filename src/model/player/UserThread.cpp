#include "model/player/UserThread.h"

#include "base/Exception.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "core/LogManager.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceLoader.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/analytics/AdvertisingManager.h"
#include "model/market/PromotionOfferManager.h"
#include "model/notifications/LocalNotificationManager.h"
#include "model/player/FeatureWrapper.h"
#include "model/player/Normalizer.h"
#include "model/player/UserEditGuard.h"
#include "net/ConnectionError.h"
#include "services/game/GameCmdCoordinator.h"
#include "services/game/GameRequest.h"
#include "services/log/TestCallCmd.h"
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
        RunStep("IngameTime", [] { AppModel::Advertising().TryTrackInGameTime(); });
        RunStep("Reminders", [&] { Service<ILocalNotificationManager>()->Update(user); });
    });
}

/// Requests the changes of the player's state from the server. Does nothing while another request or an action of the
/// player is running, during the logout, and for some time after a request has failed. If the connection was lost, this
/// time ends as soon as the server can be reached again.
void UserThread::TryStartRefresh() {
    const auto makeCommand = FindHook<MakeAutoRefreshCmd>();
    if (!makeCommand || !_autoRefreshEnabled) return;
    // The request would contain the player's latest small actions. It can't start now, so these actions would be lost.
    if (GameCmdCoordinator::IsStartBlocked()) return;
    if (_isConnectionLost) Ping();
    // `_autoRefreshAllowed` is false while an action of the player is running. `_refreshCmd` is the request that is
    // already running.
    if (!_autoRefreshAllowed || _refreshCmd.Load()) return;
    const int64_t now = Milliseconds();
    const int64_t lastRefresh = _lastRefreshMs;
    if (lastRefresh != Never && now - lastRefresh < AutoRefreshRetryTimeoutMs) return;

    const auto cmd = makeCommand({this, &UserThread::OnRefreshOk}, {this, &UserThread::OnRefreshError},
                                 {this, &UserThread::OnRefreshOver});
    _refreshCmd.Store(cmd);
    _lastRefreshMs = now;
    if (IsResultUnknown()) _lastResult = LastResult::Requested;
    cmd->Execute();
}

void UserThread::OnRefreshOk() {
    _lastRefreshMs = Never;
    _isConnectionLost = false;
    // The refresh only shows the result of the player's last action if it was requested after this action. While
    // another action is running, the client ignores the player's state in the refresh. So the result stays unknown.
    auto requested = LastResult::Requested;
    if (_autoRefreshAllowed) _lastResult.compare_exchange_strong(requested, LastResult::Known);
}
void UserThread::OnRefreshError(bool isConnectionLost) {
    _lastRefreshMs = Milliseconds();
    _isConnectionLost = isConnectionLost;
}
void UserThread::OnRefreshOver() { _refreshCmd.Store(nullptr); }

void UserThread::SetResultUnknown() noexcept {
    _lastResult = LastResult::Unknown;
    _isConnectionLost = true;
}

bool UserThread::IsResultUnknown() const noexcept {
    // If the player has signed in on another device, or the game has been updated, no refresh succeeds any more. So
    // return false. The player's next action then shows the error.
    return _autoRefreshEnabled && _lastResult != LastResult::Known && !GameCmdCoordinator::IsReplaced() &&
           !GameCmdCoordinator::IsOutdated();
}

/// Checks whether the server can be reached again. Does nothing while the last check is running.
void UserThread::Ping() {
    if (_isPinging.exchange(true)) return;
    New<TestCallCmd>(New<GameRequest>("Ping")->Url())
        ->SwitchNotifierToSyncMode()
        ->IfOver({this, &UserThread::OnPingOver})
        ->Execute();
}

void UserThread::OnPingOver(const Ref<TestCallCmd>& ping) {
    // Any response proves that the connection is back. Some servers answer with an error, because they have no such
    // page.
    const bool isBack = !IsConnectionError(ping->Response()->Exception);
    // A refresh that was sent before the connection came back may never get a response. So end it if it takes too long.
    // Until then, continue to ping.
    const auto refresh = _refreshCmd.Load();
    const bool waitsForRefresh = refresh && Milliseconds() - _lastRefreshMs <= HangingRefreshMs;
    if (isBack && !waitsForRefresh) {
        _isConnectionLost = false;
        _lastRefreshMs = Never;
        if (refresh) refresh->Abort();
    }
    _isPinging = false;
}

VANTREL_HOOK(MakeUserThread,
             [](bool autoRefreshEnabled) -> Ref<IUserThread> { return New<UserThread>(autoRefreshEnabled); })

}
