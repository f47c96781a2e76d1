#pragma once

#include <mutex>
#include <optional>

#include "net/HttpCmdStrategy.h"
#include "system/WebHeaders.h"

namespace vantrel {

class PoolTimer;
class WebRequest;
class WebResponse;

/// The transport of all commands. Each attempt has a request, a response and a time-out of its own; connection failures
/// are retried as the failover policy says.
class HttpWebRequestCmdStrategy final : public HttpCmdStrategy {
public:
    explicit HttpWebRequestCmdStrategy(HttpCmd& cmd);
    ~HttpWebRequestCmdStrategy() override;

    void Abort() override;

private:
    void Start() override;
    /// One attempt, which may be through when this returns.
    void Send() noexcept;
    bool TryAnswerFromCache();
    Ref<WebRequest> BuildRequest();
    /// Throws when the command was aborted before.
    void Begin(const Ref<WebRequest>& request);
    void HandleTimeout(const WebRequest* request) noexcept;
    void End(const WebRequest& request, const Ref<WebResponse>& answer, const ExceptionRef& failure) noexcept;
    void TakeAnswer(const WebResponse& answer);
    void HandleException(ExceptionRef e) noexcept;
    /// Whether another attempt is to be made, for which all is ready then.
    bool TryPrepareRetry(const ExceptionRef& e);
    void LogException(const ExceptionRef& e) const;
    int64_t ElapsedMilliseconds() const;

    TimeSpan _startTime;
    String _requestId;
    int32_t _retryNumber = 0;
    int64_t _bytesRead = 0;
    bool _isSent = false;                         // in this attempt
    std::optional<WebHeaders> _responseHeaders;  // of the last answer that was read

    // Guards the attempt under way against those who end it from other threads, and with it all changes of the state
    // after the start.
    std::mutex _mutex;
    Ref<WebRequest> _webRequest;
    Ref<PoolTimer> _timer;
};

}
