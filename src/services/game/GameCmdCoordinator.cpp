#include "services/game/GameCmdCoordinator.h"

#include <atomic>
#include <mutex>

#include "core/IUserThread.h"
#include "core/LogManager.h"
#include "services/game/BaseGameCmd.h"
#include "services/game/GameRequest.h"
#include "system/Clock.h"
#include "system/System.h"
#include "system/WaitEvent.h"

namespace vantrel {

static constinit Logger Log("GameCmdCoordinator");

namespace {

constexpr int64_t AbortTimeout = 45'000;
constexpr TimeSpan LongestSilence{8 * TimeSpan::TicksPerSecond};

/// The running game commands. This object is never destroyed, because commands may still end while the program exits.
struct Coordinator {
    std::mutex Mutex;  // protects all fields except `AbortEvent`, which has its own lock
    List<Ref<BaseGameCmd>> RunningCommands = List<Ref<BaseGameCmd>>::New();
    TimeSpan WaitingSince;  // the last time when a command ended, or started while no other was running
    bool CommandsStartBlocked = false;
    std::atomic<int32_t> Session = 0;
    std::atomic<int32_t> ReplacedSession = -1;
    std::atomic<int32_t> OutdatedSession = -1;
    WaitEvent AbortEvent{true};  // set while no commands are running
};
Coordinator& GetCoordinator() {
    static auto& coordinator = *new Coordinator();
    return coordinator;
}

}

/// Registers a command before it starts, so that the end of the player's session can abort it. Returns false if the
/// command must not start, because the session is ending. Commands that belong to no session can always start.
bool GameCmdCoordinator::TryAddCommand(BaseGameCmd& command) {
    if (command.IsSessionIgnored()) return true;
    auto& coordinator = GetCoordinator();
    const std::lock_guard lock(coordinator.Mutex);
    if (coordinator.CommandsStartBlocked) return false;
    command._session = coordinator.Session;
    if (coordinator.RunningCommands.Count() == 0) coordinator.WaitingSince = System::Clock().Elapsed();
    coordinator.RunningCommands.Add(&command);
    coordinator.AbortEvent.Reset();  // RemoveCommand() sets it when no command is running any more
    return true;
}

/// Removes a finished command from the running ones. If it was the last one, wakes up the thread that waits for the end
/// of all commands.
void GameCmdCoordinator::RemoveCommand(const BaseGameCmd& command) {
    if (command.IsSessionIgnored()) return;
    auto& coordinator = GetCoordinator();
    Ref<BaseGameCmd> removed;  // destroyed after the lock is released
    {
        const std::lock_guard lock(coordinator.Mutex);
        auto& running = coordinator.RunningCommands;
        const int32_t index = running.FindIndex([&](const auto& each) { return each.Get() == &command; });
        if (index >= 0) {
            removed = running[index];
            running.RemoveAt(index);
        }
        coordinator.WaitingSince = System::Clock().Elapsed();
        if (running.Count() == 0) coordinator.AbortEvent.Set();
    }
    if (!removed) Log.Error("GameCmdCoordinator.RemoveCommand: can't remove command from list");
}

bool GameCmdCoordinator::IsCurrentSession(const BaseGameCmd& command) noexcept {
    return command.IsSessionIgnored() || command._session == Session();
}
int32_t GameCmdCoordinator::Session() noexcept { return GetCoordinator().Session; }

void GameCmdCoordinator::SetReplaced() noexcept { GetCoordinator().ReplacedSession = Session(); }
bool GameCmdCoordinator::IsReplaced() noexcept { return GetCoordinator().ReplacedSession == Session(); }
void GameCmdCoordinator::SetOutdated() noexcept { GetCoordinator().OutdatedSession = Session(); }
bool GameCmdCoordinator::IsOutdated() noexcept { return GetCoordinator().OutdatedSession == Session(); }

void GameCmdCoordinator::SetStartBlocked(bool isBlocked) {
    const std::lock_guard lock(GetCoordinator().Mutex);
    GetCoordinator().CommandsStartBlocked = isBlocked;
}
bool GameCmdCoordinator::IsStartBlocked() {
    const std::lock_guard lock(GetCoordinator().Mutex);
    return GetCoordinator().CommandsStartBlocked;
}

/// Aborts all running commands when the player's session ends. Waits until they have finished, but at most for
/// `AbortTimeout`. New commands can't start in the meantime. Each session has a number, and this function increases it.
/// So a response that arrives later belongs to an old session and is ignored.
void GameCmdCoordinator::AbortCommands() {
    auto& coordinator = GetCoordinator();
    List<Ref<BaseGameCmd>> commands;
    {  // The aborted commands need the lock to remove themselves, so release it before.
        const std::lock_guard lock(coordinator.Mutex);
        ++coordinator.Session;
        coordinator.CommandsStartBlocked = true;
        commands = coordinator.RunningCommands.Clone();
    }
    for (const auto& command : commands) {
        try {
            command->Abort();
        } catch (const std::exception&) {
            Log.Error("AbortCommands() exception", ExceptionRef::Current());
        }
    }
    // Wait until the last command has ended. Then RemoveCommand() sets `AbortEvent`.
    if (!coordinator.AbortEvent.Wait(AbortTimeout)) Log.Error("GameCmdCoordinator.AbortCommands: AbortEvent timeout");

    // Remove the commands that haven't finished in time. Otherwise the end of the next session would wait for them
    // again.
    List<Ref<BaseGameCmd>> unfinished;  // destroyed after the lock is released
    const std::lock_guard lock(coordinator.Mutex);
    unfinished = std::exchange(coordinator.RunningCommands, List<Ref<BaseGameCmd>>::New());
    coordinator.AbortEvent.Set();
    coordinator.CommandsStartBlocked = false;
}

bool GameCmdCoordinator::IsServerSilent() {
    auto& coordinator = GetCoordinator();
    const std::lock_guard lock(coordinator.Mutex);
    return coordinator.RunningCommands.Count() > 0 &&
           System::Clock().Elapsed() - coordinator.WaitingSince >= LongestSilence;
}

List<String> GameCmdCoordinator::GetRunningCommands() {
    auto& coordinator = GetCoordinator();
    const std::lock_guard lock(coordinator.Mutex);
    auto methods = List<String>::New();
    for (const auto& command : coordinator.RunningCommands) methods.Add(command->Request()->ServerMethod);
    return methods;
}

// `AppModel` calls this when the player's session ends.
VANTREL_HOOK(AbortGameCommands, &GameCmdCoordinator::AbortCommands)

}
