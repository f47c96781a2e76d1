#pragma once

#include <memory>

#include "base/Exception.h"
#include "base/List.h"
#include "net/ICmd.h"

namespace vantrel {

class CommandAction;
class HttpCmdStrategy;
class HttpRequest;
class HttpResponse;
class IHttpFailover;

/// Sends one HTTP request and receives its answer, retried as its failover policy says. A command is executed once, and
/// stays alive until it is over.
class HttpCmd : public Implements<Object, IHttpCmd> {
public:
    HttpCmd();
    ~HttpCmd() override;

    /// Throws for a command without a request and for one that was executed before.
    void Execute() override;
    void Abort() override;
    String Tag() const override;

    const Ref<HttpRequest>& Request() const noexcept;
    const Ref<HttpResponse>& Response() const noexcept;

    /// Sent and not aborted; stays so when the command is over.
    bool RequestExecuting() const noexcept;
    bool ExplicitlyAborted() const noexcept;
    /// The attempt took too long; another one may follow.
    bool ExplicitlyAbortedWithRetry() const noexcept;

    /// The steps of the transport, for the log service.
    List<Ref<CommandAction>> Actions() const;
    /// Answers from the cache if it can, and keeps the answer there.
    void SetUseHttpCache(bool use) noexcept;
    /// Milliseconds for the next attempt; 30 seconds unless changed.
    int32_t Timeout() const noexcept;
    void SetTimeout(int32_t milliseconds) noexcept;
    /// Only before the command is executed. Takes the policy's first time-out if that allows two retries or more.
    void SetFailover(Ref<IHttpFailover> failover);

    /// Where a game server takes commands.
    static String AddressToUrl(const String& address, bool isProtected);

protected:
    /// In place of the usual transport, before anything is set.
    void SetStrategy(std::unique_ptr<HttpCmdStrategy> strategy) noexcept;
    /// Once for each command.
    void SetRequest(Ref<HttpRequest> request);
    virtual Ref<HttpResponse> NewResponse() const = 0;

    // What happens to the command, one after the other: starting on the thread of `Execute`; OK or error; finished;
    // over. All but the first run on the pool thread of the last step. An exception from the first two makes the
    // command fail.

    /// True when the command is done without sending anything.
    virtual bool OnHttpStarting() { return false; }
    virtual void OnHttpOk(bool fromCommandCache) = 0;
    virtual void OnHttpError(const ExceptionRef& e) = 0;
    virtual void OnHttpFinished() {}
    /// The last word of every executed command. One that never gets to be executed calls it itself.
    virtual void OnOver() {}

private:
    friend class HttpCmdStrategy;

    std::unique_ptr<HttpCmdStrategy> _httpCmdStrategy;
};

}
