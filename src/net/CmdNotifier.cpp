#include "net/CmdNotifier.h"

#include <algorithm>

#include "base/Exception.h"
#include "core/LogManager.h"
#include "core/MainThread.h"
#include "net/ICmd.h"

namespace vantrel {

static constinit Logger Log("CmdNotifier");

static constexpr const char* EventNames[] = {"OnCancelled", "OnStarting", "OnRequestStart", "OnOk",
                                             "OnError",     "OnFinished", "OnOver"};

CmdNotifier::CmdNotifier(ICmd* cmd) : _cmd(cmd), _enqueueToMainThread(MainThread::IsCurrent()) {}

static const char* NameOf(CmdEvent event) { return EventNames[static_cast<int>(event)]; }

void CmdNotifier::Set(CmdEvent event, Handler action) {
    if (!action) throw ArgumentNullException("action");
    if (std::ranges::any_of(_listeners, [=](const auto& other) { return other.IsMaker && other.Event == event; }))
        throw InvalidOperationException(Format("{0} action is already set", NameOf(event)));
    _listeners.push_back({event, true, std::move(action)});
}

/// Changes the state of the command from `expected` to `next`, and calls the callbacks for the event. Only logs an
/// error if the command isn't in the state `expected`. Calls no callbacks if the session in which the command was
/// created has ended, for example because the player has signed in again.
void CmdNotifier::Report(CmdEvent event, CmdState expected, CmdState next) noexcept {
    if (_state != expected)
        return Log.ErrorFormat("{0}: invalid command state {1}, {2}() expected {3}", _cmd->Tag(), _state, NameOf(event),
                               expected);
    _state = next;
    if (!_cmd->IsCurrentSession()) return;
    for (size_t i = 0; i < _listeners.size(); ++i)  // a callback may add another one
        if (_listeners[i].Event == event) Dispatch(_listeners[i].Action);
}

void CmdNotifier::OnOver() noexcept {
    if (_isOver.exchange(true) || _listeners.empty()) return;
    Dispatch([this, listeners = std::exchange(_listeners, {})](const Ref<ICmd>&) {
        for (const auto& each : listeners)
            if (each.Event == Over) Dispatch(each.Action);
    });
}

/// Calls a callback at once, or on the main thread if the command was created there. Exceptions of the callback are
/// logged.
void CmdNotifier::Dispatch(Handler action) noexcept {
    const Ref<ICmd> cmd(_cmd);  // keeps the command alive until the callback has ended
    try {
        if (_enqueueToMainThread && !MainThread::IsCurrent())
            MainThread::Enqueue(cmd->Tag(), [cmd, action = std::move(action)] { action(cmd); });
        else
            action(cmd);
    } catch (...) {
        const auto e = ExceptionRef::Current();
        Log.ErrorFormat(e, "{0}: notification error - {1}", cmd->Tag(), e->Message());
    }
}

}
