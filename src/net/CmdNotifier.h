#pragma once

#include <atomic>
#include <vector>

#include "base/Action.h"
#include "base/Enum.h"

namespace vantrel {

class ICmd;

VANTREL_ENUM(CmdState, int32_t, Inactive = 0, Active = 1, Finishing = 2)

enum class CmdEvent : uint8_t { Cancelled, Starting, RequestStart, Ok, Error, Finished, Over };

/// Calls the callbacks of a command. If the command was created on the main thread, they are called there. Otherwise
/// they are called at once, on the thread on which the command is running.
///
/// The command reports its events with OnStarting(), OnOk() and similar functions. If it calls them in a wrong order,
/// for example OnOk() before OnStarting(), the call only logs an error.
class CmdNotifier {
public:
    using Handler = Action<const Ref<ICmd>&>;

    explicit CmdNotifier(ICmd* cmd);
    CmdNotifier(const CmdNotifier&) = delete;
    CmdNotifier& operator=(const CmdNotifier&) = delete;

    /// Makes all callbacks run at once, on the thread on which the command is running.
    void SwitchToSyncMode() noexcept { _enqueueToMainThread = false; }

    // The `SetOn` functions are for the code that creates the command. Each callback can be set only once.
    void SetOnCancelled(Handler action) { Set(Cancelled, std::move(action)); }
    void SetOnStarting(Handler action) { Set(Starting, std::move(action)); }
    void SetOnRequestStart(Handler action) { Set(RequestStart, std::move(action)); }
    void SetOnOk(Handler action) { Set(Ok, std::move(action)); }
    void SetOnError(Handler action) { Set(Error, std::move(action)); }
    void SetOnFinished(Handler action) { Set(Finished, std::move(action)); }
    void SetOnOver(Handler action) { Set(Over, std::move(action)); }
    /// Adds a callback to a command that other code has created. Any number of callbacks is allowed. All callbacks are
    /// called in the order in which they were added.
    void Follow(CmdEvent event, Handler action) { _listeners.push_back({event, false, std::move(action)}); }

    // The command calls these functions. The order is: starting, request start, OK or error, finished. A command that
    // is cancelled before it starts only calls OnCancelled().
    void OnCancelled() noexcept { Report(Cancelled, CmdState::Inactive, CmdState::Inactive); }
    void OnStarting() noexcept { Report(Starting, CmdState::Inactive, CmdState::Active); }
    void OnRequestStart() noexcept { Report(RequestStart, CmdState::Active, CmdState::Active); }
    void OnOk() noexcept { Report(Ok, CmdState::Active, CmdState::Finishing); }
    void OnError() noexcept { Report(Error, CmdState::Active, CmdState::Finishing); }
    void OnFinished() noexcept { Report(Finished, CmdState::Finishing, CmdState::Inactive); }

    /// The command calls this function last, even after an error. Calls the callbacks for `Over`, even if the player's
    /// session has ended. Then destroys all callbacks, so that they no longer keep objects such as screens alive. If
    /// the command was created on the main thread, the callbacks are destroyed there too. Further calls do nothing.
    void OnOver() noexcept;

private:
    using enum CmdEvent;
    struct Listener {
        CmdEvent Event;
        bool IsMaker;
        Handler Action;
    };

    void Set(CmdEvent event, Handler action);
    void Report(CmdEvent event, CmdState expected, CmdState next) noexcept;
    void Dispatch(Handler action) noexcept;

    ICmd* const _cmd;  // the owner of this notifier
    CmdState _state = CmdState::Inactive;
    std::atomic<bool> _isOver = false;
    bool _enqueueToMainThread;
    std::vector<Listener> _listeners;
};

}
