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

void CmdNotifier::Set(Event event, Handler action) {
    if (!action) throw ArgumentNullException("action");
    if (_handlers[event]) throw InvalidOperationException(Format("{0} action is already set", EventNames[event]));
    _handlers[event] = std::move(action);
}

void CmdNotifier::Report(Event event, CmdState expected, CmdState next) noexcept {
    if (_state != expected)
        return Log.ErrorFormat("{0}: invalid command state {1}, {2}() expected {3}", _cmd->Tag(), _state,
                               EventNames[event], expected);
    _state = next;
    if (_handlers[event] && _cmd->IsCurrentSession()) Dispatch(_handlers[event]);
}

void CmdNotifier::OnOver() noexcept {
    if (_isOver.exchange(true)) return;
    if (std::ranges::none_of(_handlers, [](const auto& handler) { return static_cast<bool>(handler); })) return;
    Dispatch([handlers = std::exchange(_handlers, {})](const Ref<ICmd>& cmd) { handlers[Over].SafeInvoke(cmd); });
}

void CmdNotifier::Dispatch(Handler action) noexcept {
    const Ref<ICmd> cmd(_cmd);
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
