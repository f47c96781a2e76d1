#include "services/errors/ConnectionErrorHandler.h"

#include "system/SocketException.h"
#include "system/WebException.h"

namespace vantrel {

bool ConnectionErrorHandler::IsConnectionError(const ExceptionRef& exception) {
    if (!exception) return false;
    for (auto e = exception; e; e = e->Inner())
        if (e.As<SocketException>()) return true;
    const auto* web = exception.As<WebException>();
    if (!web) return false;
    switch (web->Status()) {
        case WebExceptionStatus::NameResolutionFailure:
        case WebExceptionStatus::ConnectFailure:
        case WebExceptionStatus::ReceiveFailure:
        case WebExceptionStatus::SendFailure:
        case WebExceptionStatus::PipelineFailure:
        case WebExceptionStatus::ConnectionClosed:
        case WebExceptionStatus::KeepAliveFailure:
        case WebExceptionStatus::Pending:
        case WebExceptionStatus::Timeout:
        case WebExceptionStatus::ProxyNameResolutionFailure:
        case WebExceptionStatus::RequestCanceled: return true;
        default: return false;
    }
}

}
