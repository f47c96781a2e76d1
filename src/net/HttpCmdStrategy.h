#pragma once

#include <atomic>
#include <mutex>

#include "base/Enum.h"
#include "base/Exception.h"
#include "base/List.h"
#include "base/Ref.h"
#include "base/String.h"
#include "base/TimeSpan.h"

namespace vantrel {

class CommandAction;
class HttpCmd;
class HttpRequest;
class HttpResponse;
class IHttpFailover;
enum class CommandActionType : int32_t;

VANTREL_ENUM(HttpCmdState, int32_t, Idle = 0, Executing = 1, Aborted = 2, AbortedForRetry = 3)

/// Sends the request of a command and calls the functions of the command. It belongs to the command, which stays alive
/// while a request is running.
class HttpCmdStrategy {
public:
    static constexpr int32_t DefaultTimeout = 30'000;

    explicit HttpCmdStrategy(HttpCmd& cmd);
    virtual ~HttpCmdStrategy();

    void SetRequest(Ref<HttpRequest> request);
    void SetFailover(Ref<IHttpFailover> failover);
    void Execute();
    /// Makes the command fail. Can be called from any thread.
    virtual void Abort() = 0;

    const Ref<HttpRequest>& Request() const noexcept { return _request; }
    HttpCmdState State() const noexcept { return _state; }
    List<Ref<CommandAction>> Actions() const;

    Ref<HttpResponse> Response;
    bool UseHttpCache = false;
    int32_t Timeout = DefaultTimeout;
    /// If this is false, failed requests aren't logged, because the command's creator expects them.
    bool LogsFailures = true;

protected:
    virtual void Start() = 0;

    // RenewResponse() calls NewResponse() of the command. Each `OnHttp` function calls the command's function with the
    // same name.
    void RenewResponse();
    bool OnHttpStarting();
    void OnHttpOk(bool fromCommandCache);
    void OnHttpError(const ExceptionRef& e) noexcept;
    /// Calls OnHttpFinished() and OnOver() of the command.
    void Finish() noexcept;

    /// Records a step for the log service.
    void Trace(CommandActionType type, const ExceptionRef& e = nullptr) noexcept;
    /// Returns the name of the command for the log, or "" if there is no request.
    String Tag() const;

    HttpCmd& _cmd;
    Ref<HttpRequest> _request;
    Ref<IHttpFailover> _failover;
    std::atomic<HttpCmdState> _state = HttpCmdState::Idle;

private:
    mutable std::mutex _actionsMutex;
    List<Ref<CommandAction>> _actions;  // null if there are none
};

/// Returns true if the exception must be logged as a warning, not as an error. These are exceptions that are expected
/// sometimes: a connection was lost, the server had a problem, or an action has broken a rule of the game.
bool IsWarnException(const ExceptionRef& e);
/// If the exception shows that the response is incomplete, wraps it into a `WebException`, so that it counts as a
/// connection error. Returns other exceptions unchanged.
ExceptionRef WrapException(const ExceptionRef& e);

}
