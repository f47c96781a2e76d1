#pragma once

#include "base/Enum.h"
#include "base/Exception.h"
#include "base/Ref.h"

namespace vantrel {

class WebResponse;

VANTREL_ENUM(WebExceptionStatus, int32_t,
    Success = 0,
    NameResolutionFailure = 1,
    ConnectFailure = 2,
    ReceiveFailure = 3,
    SendFailure = 4,
    PipelineFailure = 5,
    RequestCancelled = 6,
    ProtocolError = 7,
    ConnectionClosed = 8,
    TrustFailure = 9,
    SecureChannelFailure = 10,
    ServerProtocolViolation = 11,
    KeepAliveFailure = 12,
    Pending = 13,
    Timeout = 14,
    ProxyNameResolutionFailure = 15,
    UnknownError = 16,
    MessageLengthLimitExceeded = 17)

/// The reason why a web request has failed. If the server answered with an error status, the status is `ProtocolError`
/// and Response() returns the response. If a connection failed, Inner() may be a `SocketException`.
class WebException : public Exception {
public:
    explicit WebException(String message, WebExceptionStatus status = WebExceptionStatus::UnknownError,
                          ExceptionRef inner = nullptr, Ref<WebResponse> response = nullptr);
    WebException(const WebException&);
    ~WebException() override;

    WebExceptionStatus Status() const noexcept { return _status; }
    const Ref<WebResponse>& Response() const noexcept { return _response; }
    VANTREL_EXCEPTION("System.Net.WebException")

private:
    WebExceptionStatus _status;
    Ref<WebResponse> _response;
};

}
