#pragma once

#include <mutex>
#include <optional>

#include "net/HttpCmdStrategy.h"
#include "system/WebHeaders.h"

namespace vantrel {

class PoolTimer;
class WebRequest;
class WebResponse;

/// The standard way to send commands. Each attempt has its own request, response and timeout. After connection errors,
/// the failover policy decides about retries.
class HttpWebRequestCmdStrategy final : public HttpCmdStrategy {
public:
    explicit HttpWebRequestCmdStrategy(HttpCmd& cmd);
    ~HttpWebRequestCmdStrategy() override;

    void Abort() override;

private:
    void Start() override;
    /// Starts an attempt. The attempt, and even the whole command, may have ended when this function returns.
    void Send() noexcept;
    bool TryAnswerFromCache();
    Ref<WebRequest> BuildRequest();
    /// Starts the timeout of an attempt. Throws if the command was aborted.
    void Begin(const Ref<WebRequest>& request);
    void HandleTimeout(const WebRequest* request) noexcept;
    void End(const WebRequest& request, const Ref<WebResponse>& answer, const ExceptionRef& failure) noexcept;
    void TakeAnswer(const WebResponse& answer);
    void HandleException(ExceptionRef e) noexcept;
    /// Prepares another attempt after the error `e`. Returns false if the request must not be repeated.
    bool TryPrepareRetry(const ExceptionRef& e);
    void SendAfterPause();
    void LogException(const ExceptionRef& e) const;
    int64_t ElapsedMilliseconds() const;

    TimeSpan _startTime;
    String _requestId;
    int32_t _retryNumber = 0;
    int64_t _bytesRead = 0;
    bool _isSent = false;                         // whether the current attempt was sent
    std::optional<WebHeaders> _responseHeaders;  // the headers of the last answer that was read

    // Protects the members below and changes of the command's state. A timeout or Abort() can end the current attempt
    // on another thread.
    std::mutex _mutex;
    Ref<WebRequest> _webRequest;
    Ref<PoolTimer> _timer;  // ends the current attempt, or the pause before the next one
};

}
