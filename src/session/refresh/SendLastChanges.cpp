#include "session/refresh/SendLastChanges.h"

#include "core/AppModel.h"
#include "core/GlobalEvents.h"
#include "core/Guarded.h"
#include "core/Locator.h"
#include "core/routines/RoutineLauncher.h"
#include "model/notifications/LocalNotificationManager.h"
#include "model/player/UserReadGuard.h"
#include "services/game/GameCmdCoordinator.h"
#include "services/game/GameServerConnectionStatus.h"
#include "session/refresh/AutoRefreshCmd.h"
#include "system/Clock.h"
#include "system/System.h"

namespace vantrel {

static constinit Logger Log("SendLastChanges");

static bool CanSend() {
    return AppModel::IsActive() && !GameCmdCoordinator::IsReplaced() && !GameCmdCoordinator::IsOutdated() &&
           !GameServerConnectionStatus::IsLost();
}

/// Returns true if a command other than the automatic refresh is running. The refresh doesn't count, because it can run
/// for up to 45 seconds (`AutoRefreshCmd::AbortTimeoutMs`).
static bool IsActionRunning() {
    return GameCmdCoordinator::GetRunningCommands().Any([](const auto& name) { return name != "AutoRefresh"; });
}

/// Waits until the running commands have finished, and then sends the remaining small actions with an `AutoRefreshCmd`.
/// Small actions, such as reading a message, have no command of their own, because the next request of any kind sends
/// them. Finally, waits for commands that were started in the meantime. Stops waiting after three seconds, or if the
/// server can't be reached.
static Routine Sending(Action<> whenOver) {
    const auto end = System::Clock().Elapsed() + TimeSpan::FromSeconds(3);
    const auto canContinue = [end] { return CanSend() && System::Clock().Elapsed() < end; };
    // The commands have finished if none was running for several frames. One such frame isn't enough, because a
    // response may start another command.
    constexpr int EnoughQuietFrames = 4;
    int quietFrames = 0;
    const auto isBusy = [&quietFrames] {
        quietFrames = IsActionRunning() ? 0 : quietFrames + 1;
        return quietFrames < EnoughQuietFrames;
    };
    while (canContinue() && isBusy()) co_yield nullptr;
    if (canContinue()) {
        const auto isRefreshOver = std::make_shared<bool>(false);
        Guarded(Log, "The last changes can't be sent", [&] {
            New<AutoRefreshCmd>()->DisableErrorPopup()->IfOver([isRefreshOver] { *isRefreshOver = true; })->Execute();
        });
        while (!*isRefreshOver && canContinue()) co_yield nullptr;
        quietFrames = 0;
        while (canContinue() && isBusy()) co_yield nullptr;
    }
    // The reminders are updated once per second and after each command. Update them once more, because they may have
    // changed since then.
    if (AppModel::IsActive())
        Guarded(Log, "The last reminders can't be planned",
                [] { Service<ILocalNotificationManager>()->Update(AppModel::ReadUser()); });
    whenOver();
}

void SendLastChanges(Action<> whenOver) {
    StaticEvent::DispatchEnqueue(GlobalEventSessionEnding{});
    if (CanSend())
        RoutineLauncher::Start(Sending(std::move(whenOver)));
    else
        whenOver();
}

}
