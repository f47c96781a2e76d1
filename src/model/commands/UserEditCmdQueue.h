#pragma once

#include "base/List.h"
#include "model/commands/IUserEditCmdQueueable.h"

namespace vantrel {

/// Lets one action of the player run at a time, so that their changes to his state are made and taken back in order.
/// The others wait; when an action fails, they are cancelled. Meanwhile the state isn't refreshed by itself, and the
/// screens hold back what the player touches.
///
/// Used under the edit guard, which is the only lock it needs. Each operation first brings the queue in order and then
/// calls out, so that whoever is called may execute further actions.
class UserEditCmdQueue : public Object {
public:
    /// Starts an action, or lets it wait for its turn. One that comes up while the state is being normalized waits for
    /// the end of that: what the normalization still changes would be lost with the action's answer.
    void ExecuteCommand(const Ref<IUserEditCmdQueueable>& cmd);

    // An action ends its turn with one of these. They do nothing when it isn't its turn.

    /// It succeeded: the next one starts.
    void ExecutePendingCommand(const IUserEditCmdQueueable& finished);
    /// It failed: takes back what it changed and cancels those that wait. Those that can't be cancelled go on.
    void UndoCommands(const IUserEditCmdQueueable& failed);

    /// The state has been normalized: starts what came up on the way.
    void OnNormalized();

    /// Whether the same was asked for before, and isn't answered yet.
    bool IsUnderWay(const IUserEditCmdQueueable& cmd) const;

    /// Whether such an action waits for its turn.
    template <class TCmd, class Test>
    bool IsPending(Test test) const {
        return _pending.Any([&](const auto& cmd) {
            const auto same = cmd.template As<TCmd>();
            return same && test(*same);
        });
    }

    /// The player's session is over. Nothing is taken back.
    void Clear();

private:
    /// Gives the turn to the first one that waits. The caller starts it when all else is done.
    Ref<IUserEditCmdQueueable> TakeNext();
    void Start(const Ref<IUserEditCmdQueueable>& cmd);
    void OnStateChanged() const;

    Ref<IUserEditCmdQueueable> _executingCmd;
    List<Ref<IUserEditCmdQueueable>> _pending = List<Ref<IUserEditCmdQueueable>>::New();
};

}
