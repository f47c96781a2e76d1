#include "net/NotifyingCmd.h"

#include "core/LogManager.h"

namespace vantrel {

static constinit Logger Log("NotifyingCmd");

/// Runs the first step of the command and reports the start. Returns true if there is nothing to send.
bool NotifyingCmd::OnHttpStarting() {
    bool isDone = false;
    ExceptionRef failure;
    try {
        isDone = OnStarting();
    } catch (...) {
        failure = ExceptionRef::Current();
    }
    // Report the start even if OnStarting() has thrown. The error is reported next, and the notifier ignores errors of
    // commands that haven't started.
    Notifier.OnStarting();
    Notifier.OnRequestStart();
    if (failure) failure.Rethrow();
    return isDone;
}

void NotifyingCmd::OnHttpOk(bool fromCommandCache) {
    if (!fromCommandCache && !InitJsonOnOk()) return Fail();
    OnOk();
    Notifier.OnOk();
}

void NotifyingCmd::OnHttpError(const ExceptionRef& e) {
    InitJsonOnError(e);
    Fail();
}

void NotifyingCmd::Fail() {
    try {
        OnError();
    } catch (...) {
        Log.ErrorFormat(ExceptionRef::Current(), "{0}: OnError() exception", Tag());
    }
    Notifier.OnError();
}

void NotifyingCmd::OnHttpFinished() {
    try {
        OnFinished();
    } catch (...) {
        Log.ErrorFormat(ExceptionRef::Current(), "{0}: OnFinished() exception", Tag());
    }
    Notifier.OnFinished();
}

}
