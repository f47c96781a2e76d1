/*
 * Holds what all ways of sending a command have in common: the checks before the start, the calls
 * to the command, the list of steps and the sorting of exceptions. Execute() claims the command
 * and calls Start() of the derived class. That class reports the result through the `OnHttp`
 * functions and ends with Finish(). The state is atomic and the steps have a mutex, because
 * several threads can use them.
 */
#include "net/HttpCmdStrategy.h"

#include "core/Guarded.h"
#include "json/JsonException.h"
#include "net/ClientLogicException.h"
#include "net/CommandAction.h"
#include "net/HttpCmd.h"
#include "net/HttpFailover.h"
#include "net/HttpRequest.h"
#include "net/HttpResponse.h"
#include "system/Compression.h"
#include "system/Web.h"
#include "system/WebException.h"

namespace vantrel {

static constinit Logger Log("HttpCmdStrategy");

HttpCmdStrategy::HttpCmdStrategy(HttpCmd& cmd) : _cmd(cmd), _failover(HttpFailover::Disabled()) {}
HttpCmdStrategy::~HttpCmdStrategy() = default;

void HttpCmdStrategy::SetRequest(Ref<HttpRequest> request) {
    if (_request) throw InvalidOperationException("The request is already set");
    _request = std::move(request);
}

void HttpCmdStrategy::SetFailover(Ref<IHttpFailover> failover) {
    if (_state != HttpCmdState::Idle)
        throw InvalidOperationException("Cannot set failower because execution is in progress");
    _failover = std::move(failover);
    // Below two retries, Timeout stays as it is. With timeouts of 10000, 20000 and 30000, the game
    // server's policy reports two retries, so Timeout becomes 10000. With only two entries it
    // reports one retry, and the default of 30000 remains. The check also keeps the null list of
    // the disabled policy from being read.
    if (_failover->Retries() >= 2) Timeout = _failover->Timeouts()[0];
}

void HttpCmdStrategy::Execute() {
    // This is checked before the state changes, so the command is still idle after the exception
    // and can be executed once it has a request.
    if (!_request)
        throw InvalidOperationException("Request must be set before command execution (e.g. use InitRequest() method)");
    auto idle = HttpCmdState::Idle;
    // Comparing and setting is one atomic step, so if two threads call Execute(), only one gets to
    // Start(). This class never sets the state back to Idle, so later calls throw too.
    if (!_state.compare_exchange_strong(idle, HttpCmdState::Executing))
        throw InvalidOperationException("Cannot execute because execution is in progress");
    Start();
}

void HttpCmdStrategy::RenewResponse() { Response = _cmd.NewResponse(); }
bool HttpCmdStrategy::OnHttpStarting() { return _cmd.OnHttpStarting(); }
// Exceptions pass through here and through OnHttpStarting(), so the caller can treat them as a
// failure of the command.
void HttpCmdStrategy::OnHttpOk(bool fromCommandCache) { _cmd.OnHttpOk(fromCommandCache); }

// An exception from the command's handler is logged and goes no further, so the caller can still
// go on to Finish().
void HttpCmdStrategy::OnHttpError(const ExceptionRef& e) noexcept {
    try {
        _cmd.OnHttpError(e);
    } catch (...) {
        Log.ErrorFormat(ExceptionRef::Current(), "{0}: OnHttpError() exception", Tag());
    }
}

void HttpCmdStrategy::Finish() noexcept {
    try {
        _cmd.OnHttpFinished();
    } catch (...) {
        Log.ErrorFormat(ExceptionRef::Current(), "{0}: OnHttpFinished() exception", Tag());
    }
    // Call OnOver() even if OnHttpFinished() has thrown, because OnOver() releases the command's callbacks.
    try {
        _cmd.OnOver();
    } catch (...) {
        Log.ErrorFormat(ExceptionRef::Current(), "{0}: OnOver() exception", Tag());
    }
}

void HttpCmdStrategy::Trace(CommandActionType type, const ExceptionRef& e) noexcept {
    // Checked here as well as in Add(), so that no lock is taken and no list is created while the
    // service is off.
    if (!CommandActionExtensions::IsEnabled()) return;
    Guarded(Log, "Failed to note a step", [&] {
        const std::lock_guard lock(_actionsMutex);
        if (!_actions) _actions = List<Ref<CommandAction>>::New();
        CommandActionExtensions::Add(_actions, type, e);
    });
}

List<Ref<CommandAction>> HttpCmdStrategy::Actions() const {
    // The copy is made under the lock, so the caller can walk through it while Trace() adds more
    // steps.
    const std::lock_guard lock(_actionsMutex);
    return _actions ? _actions.Clone() : List<Ref<CommandAction>>::New();
}

String HttpCmdStrategy::Tag() const { return _request ? _request->Tag : String(""); }

bool IsWarnException(const ExceptionRef& e) {
    if (e.As<ClientLogicException>()) return true;
    const auto* web = e.As<WebException>();
    if (!web) return false;
    // This list is shorter than the one in IsConnectionError(). Timeout and KeepAliveFailure, for
    // example, are connection errors but are logged as errors, not as warnings.
    switch (web->Status()) {
    case WebExceptionStatus::NameResolutionFailure:
    case WebExceptionStatus::ConnectFailure:
    case WebExceptionStatus::ReceiveFailure:
    case WebExceptionStatus::SendFailure:
    case WebExceptionStatus::RequestCancelled:
    case WebExceptionStatus::ConnectionClosed: return true;
    case WebExceptionStatus::ProtocolError: {
        constexpr int32_t RequestTimeout = 408, InternalServerError = 500, ServiceUnavailable = 503;
        // Without a response the code is 0, which matches none of the three, so the result is
        // false. Likewise 503 gives a warning and 404 an error.
        const int32_t code = web->Response() ? web->Response()->StatusCode : 0;
        return code == RequestTimeout || code == InternalServerError || code == ServiceUnavailable;
    }
    default: return false;
    }
}

/// Requests are only repeated after connection errors. But if only a part of the response has arrived, reading it
/// throws an exception about invalid data.
ExceptionRef WrapException(const ExceptionRef& e) {
    // If the request times out, the response is closed. If it was being read at this time, this exception is thrown.
    if (e.As<ObjectDisposedException>())
        return ExceptionRef::Of(
            WebException("Aborted by timeout: " + e->Message(), WebExceptionStatus::RequestCancelled, e));
    // JSON that is cut off can't be parsed, so JsonException counts as an incomplete response too.
    // ReceiveFailure is accepted by both IsConnectionError() and IsWarnException(). The original
    // exception stays available as the inner one.
    if (e.As<InvalidDataException>() || e.As<JsonException>())
        return ExceptionRef::Of(
            WebException("Response data readed not fully: " + e->Message(), WebExceptionStatus::ReceiveFailure, e));
    return e;
}

}
