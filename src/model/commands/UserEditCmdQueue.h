#pragma once

#include "base/List.h"
#include "model/commands/IUserEditCmdQueueable.h"

namespace vantrel {

/// Runs one command of the player at a time, so that changes are made and undone in order. If a command fails, the
/// waiting commands are cancelled. While a command is running, there is no automatic refresh, and the screens ignore
/// some taps.
///
/// The caller must hold a `UserEditGuard`, which also protects the queue.
class UserEditCmdQueue : public Object {
public:
    /// Starts a command, or adds it to the queue if another one is running. The command also waits while `Normalizer`
    /// computes the player's state up to the server's time, because both would change the same data.
    void ExecuteCommand(const Ref<IUserEditCmdQueueable>& cmd);

    // A command must call one of these functions when it has finished. They do nothing if the command isn't the current
    // one.

    /// Call this if the command has succeeded. Starts the next command.
    void ExecutePendingCommand(const IUserEditCmdQueueable& finished);
    /// Call this if the command has failed. Undoes its changes and cancels the waiting commands. Commands that can't be
    /// cancelled are still executed.
    void UndoCommands(const IUserEditCmdQueueable& failed);

    /// `Normalizer` calls this when it has advanced the player's state. Starts a command that was added meanwhile.
    void OnNormalized();

    /// Returns true if an equal command is running or waiting.
    bool IsUnderWay(const IUserEditCmdQueueable& cmd) const;

    /// Returns true if `test` returns true for at least one waiting command of type `TCmd`.
    template <class TCmd, class Test>
    bool IsPending(Test test) const {
        return _pending.Any([&](const auto& cmd) {
            const auto same = cmd.template As<TCmd>();
            return same && test(*same);
        });
    }

    /// Removes all commands without undoing them. Call this when the player's session ends.
    void Clear();

private:
    /// Makes the first waiting command the current one and returns it. The caller must start the command.
    Ref<IUserEditCmdQueueable> TakeNext();
    void Start(const Ref<IUserEditCmdQueueable>& cmd);
    void OnStateChanged() const;

    Ref<IUserEditCmdQueueable> _executingCmd;
    List<Ref<IUserEditCmdQueueable>> _pending = List<Ref<IUserEditCmdQueueable>>::New();
};

}
