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

/// Sends an HTTP request and receives its response. The failover policy decides about retries. A command can be
/// executed only once. It stays alive until it has ended.
class HttpCmd : public Implements<Object, IHttpCmd> {
public:
    HttpCmd();
    ~HttpCmd() override;

    /// Sends the request. Throws if there is none, or if the command was already executed.
    void Execute() override;
    void Abort() override;
    String Tag() const override;

    const Ref<HttpRequest>& Request() const noexcept;
    const Ref<HttpResponse>& Response() const noexcept;

    /// Returns true from the start of the command on, unless the command is aborted. Stays true after the command has
    /// ended.
    bool RequestExecuting() const noexcept;
    bool ExplicitlyAborted() const noexcept;
    /// Returns true if the attempt has timed out. Another attempt may follow.
    bool ExplicitlyAbortedWithRetry() const noexcept;

    /// The steps of the request, for the log service.
    List<Ref<CommandAction>> Actions() const;
    /// If `use` is true, the command returns the cached response of its URL. If there is none, it sends the request and
    /// caches the response.
    void SetUseHttpCache(bool use) noexcept;
    /// The timeout of the next attempt in milliseconds. The default is 30 seconds.
    int32_t Timeout() const noexcept;
    void SetTimeout(int32_t milliseconds) noexcept;
    /// Sets the rules for retries. Call this before the command is executed. If the policy allows at least two retries,
    /// its first timeout replaces the timeout of the command.
    void SetFailover(Ref<IHttpFailover> failover);

    /// Returns the URL to which commands for a game server are sent.
    static String AddressToUrl(const String& address, bool isProtected);

protected:
    /// Replaces the transport. Call this before all other settings.
    void SetStrategy(std::unique_ptr<HttpCmdStrategy> strategy) noexcept;
    /// Sets the request to send. Can only be called once.
    void SetRequest(Ref<HttpRequest> request);
    virtual Ref<HttpResponse> NewResponse() const = 0;

    // These functions are called in the order: starting, OK or error, finished, over. OnHttpStarting() runs on the
    // thread that calls Execute(). All others run on the pool thread on which the request has ended. If
    // OnHttpStarting() or OnHttpOk() throws, the command fails.

    /// Called before the request is sent. Returns true if the command has nothing to send.
    virtual bool OnHttpStarting() { return false; }
    virtual void OnHttpOk(bool fromCommandCache) = 0;
    virtual void OnHttpError(const ExceptionRef& e) = 0;
    virtual void OnHttpFinished() {}
    /// Called last for every executed command. A command that is never executed must call it itself.
    virtual void OnOver() {}

private:
    friend class HttpCmdStrategy;

    std::unique_ptr<HttpCmdStrategy> _httpCmdStrategy;
};

}
