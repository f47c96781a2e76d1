#pragma once

#include <atomic>
#include <vector>

#include "base/Action.h"
#include "base/Enum.h"

namespace vantrel {

class ICmd;

VANTREL_ENUM(CmdState, int32_t, Inactive = 0, Active = 1, Finishing = 2)

enum class CmdEvent : uint8_t { Cancelled, Starting, RequestStart, Ok, Error, Finished, Over };

/// The callbacks of a command. Made on the main thread, it calls them there; elsewhere at once, on the thread that
/// reports. A report that doesn't fit the command's state is logged and tells nobody.
class CmdNotifier {
public:
    using Handler = Action<const Ref<ICmd>&>;

    explicit CmdNotifier(ICmd* cmd);
    CmdNotifier(const CmdNotifier&) = delete;
    CmdNotifier& operator=(const CmdNotifier&) = delete;

    /// Calls back at once, whatever the thread.
    void SwitchToSyncMode() noexcept { _enqueueToMainThread = false; }

    // Those of whoever makes the command. Each can be set once.
    void SetOnCancelled(Handler action) { Set(Cancelled, std::move(action)); }
    void SetOnStarting(Handler action) { Set(Starting, std::move(action)); }
    void SetOnRequestStart(Handler action) { Set(RequestStart, std::move(action)); }
    void SetOnOk(Handler action) { Set(Ok, std::move(action)); }
    void SetOnError(Handler action) { Set(Error, std::move(action)); }
    void SetOnFinished(Handler action) { Set(Finished, std::move(action)); }
    void SetOnOver(Handler action) { Set(Over, std::move(action)); }
    /// For whoever passes on or executes what another has made: any number. All are told in the order they came in.
    void Follow(CmdEvent event, Handler action) { _listeners.push_back({event, false, std::move(action)}); }

    // What the command reports: cancelled before it started; or starting, request start, OK or error, finished.
    void OnCancelled() noexcept { Report(Cancelled, CmdState::Inactive, CmdState::Inactive); }
    void OnStarting() noexcept { Report(Starting, CmdState::Inactive, CmdState::Active); }
    void OnRequestStart() noexcept { Report(RequestStart, CmdState::Active, CmdState::Active); }
    void OnOk() noexcept { Report(Ok, CmdState::Active, CmdState::Finishing); }
    void OnError() noexcept { Report(Error, CmdState::Active, CmdState::Finishing); }
    void OnFinished() noexcept { Report(Finished, CmdState::Finishing, CmdState::Inactive); }

    /// The command will never report again, however it ended. Told in any state and session, but only once; then all
    /// callbacks are dropped, on the thread on which they are called.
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

    ICmd* const _cmd;  // which owns this
    CmdState _state = CmdState::Inactive;
    std::atomic<bool> _isOver = false;
    bool _enqueueToMainThread;
    std::vector<Listener> _listeners;
};

}
