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

    /// Returns true if the command was started, and was neither aborted nor stopped by a timeout. The result is still
    /// true after the request has ended.
    bool IsStartedAndNotAborted() const noexcept;
    bool ExplicitlyAborted() const noexcept;
    /// Returns true if the latest attempt to send the request has timed out. If another attempt follows, this is false
    /// again as soon as it starts.
    bool ExplicitlyAbortedWithRetry() const noexcept;

    /// The steps of the request, for the log service.
    List<Ref<CommandAction>> Actions() const;
    /// If `use` is true, the command returns the cached response of its URL. If there is none, it sends the request and
    /// caches the response.
    void SetUseHttpCache(bool use) noexcept;
    /// The timeout of the next attempt in milliseconds. The default is 30 seconds.
    int32_t Timeout() const noexcept;
    void SetTimeout(int32_t milliseconds) noexcept;
    /// Sets the rules for retries. They contain a timeout for each attempt. The first attempt uses its timeout only if
    /// at least two retries are allowed. Otherwise it uses Timeout(). Throws if the command was already executed.
    void SetFailover(Ref<IHttpFailover> failover);

    /// Returns the URL to which commands for the game server at `address` are sent. It begins with "https://" if
    /// `isProtected` is true, and with "http://" otherwise.
    static String AddressToUrl(const String& address, bool isProtected);

protected:
    /// Replaces the object that sends the request. Call this before other functions such as SetRequest() and
    /// SetTimeout(), because this object stores their values.
    void SetStrategy(std::unique_ptr<HttpCmdStrategy> strategy) noexcept;
    /// Sets the request to send. Can only be called once.
    void SetRequest(Ref<HttpRequest> request);
    virtual Ref<HttpResponse> NewResponse() const = 0;

    // The `On` functions are called in the order: starting, OK or error, finished, over. OnHttpStarting() runs on the
    // thread that calls Execute(). All others run on the pool thread on which the request has ended. If
    // OnHttpStarting() or OnHttpOk() throws, the command fails.

    /// Called before the request is sent. Returns true if the command already has its result, so that no request is
    /// necessary.
    virtual bool OnHttpStarting() { return false; }
    /// Called when the command has succeeded. `fromCommandCache` is true if OnHttpStarting() has returned true. Then no
    /// request was sent, so there is no response to read.
    virtual void OnHttpOk(bool fromCommandCache) = 0;
    virtual void OnHttpError(const ExceptionRef& e) = 0;
    virtual void OnHttpFinished() {}
    /// Called last for every executed command, even if an earlier step has thrown. The command's creator can rely on
    /// this call. So if Execute() of a derived class refuses to send the command, it must call OnOver() itself.
    virtual void OnOver() {}

private:
    friend class HttpCmdStrategy;

    std::unique_ptr<HttpCmdStrategy> _httpCmdStrategy;
};

}
