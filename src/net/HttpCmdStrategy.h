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

/// Carries one command over the network and calls its steps. Belongs to the command, which whatever is under way keeps
/// alive.
class HttpCmdStrategy {
public:
    static constexpr int32_t DefaultTimeout = 30'000;

    explicit HttpCmdStrategy(HttpCmd& cmd);
    virtual ~HttpCmdStrategy();

    void SetRequest(Ref<HttpRequest> request);
    void SetFailover(Ref<IHttpFailover> failover);
    void Execute();
    /// From any thread.
    virtual void Abort() = 0;

    const Ref<HttpRequest>& Request() const noexcept { return _request; }
    HttpCmdState State() const noexcept { return _state; }
    List<Ref<CommandAction>> Actions() const;

    Ref<HttpResponse> Response;
    bool UseHttpCache = false;
    int32_t Timeout = DefaultTimeout;

protected:
    virtual void Start() = 0;

    // The command's steps.
    void RenewResponse();
    bool OnHttpStarting();
    void OnHttpOk(bool fromCommandCache);
    void OnHttpError(const ExceptionRef& e) noexcept;
    /// The command's last two: finished and over.
    void Finish() noexcept;

    /// Notes a step for the log service.
    void Trace(CommandActionType type, const ExceptionRef& e = nullptr) noexcept;
    /// "" as long as there is no request.
    String Tag() const;

    HttpCmd& _cmd;
    Ref<HttpRequest> _request;
    Ref<IHttpFailover> _failover;
    std::atomic<HttpCmdState> _state = HttpCmdState::Idle;

private:
    mutable std::mutex _actionsMutex;
    List<Ref<CommandAction>> _actions;  // absent for none
};

/// Whether an expected failure: written to the log as a warning.
bool IsWarnException(const ExceptionRef& e);
/// Turns failures of reading the answer into web errors that tell so.
ExceptionRef WrappException(const ExceptionRef& e);

}
