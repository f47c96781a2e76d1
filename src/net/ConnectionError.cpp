/*
 * Sorts exceptions into connection problems and other failures. Socket exceptions are searched
 * along the whole chain of inner exceptions, but a `WebException` counts only if it is the
 * outermost one.
 */
#include "net/ConnectionError.h"

#include "system/SocketException.h"
#include "system/WebException.h"

namespace vantrel {

// The result points to an exception inside the chain and isn't an owning reference, so the caller
// must keep `exception` alive while using it.
const SocketException* FindSocketException(const ExceptionRef& exception) {
    for (auto e = exception; e; e = e->Inner())
        if (const auto* socket = e.As<SocketException>()) return socket;
    return nullptr;
}

bool IsConnectionError(const ExceptionRef& exception) {
    // A socket exception is enough, whatever its error code.
    if (FindSocketException(exception)) return true;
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
    case WebExceptionStatus::RequestCancelled:  // the client cancels requests that take too long
        return true;
    // For example, ProtocolError without an inner socket exception ends here and gives false,
    // while Timeout gives true.
    default: return false;
    }
}

// FindSocketException() can't be used here, because it stops at the first socket exception. This
// loop goes on if that one has another error code.
bool IsNetworkUnreachable(const ExceptionRef& exception) {
    for (auto e = exception; e; e = e->Inner())
        if (const auto* socket = e.As<SocketException>(); socket && socket->Error() == SocketError::NetworkUnreachable)
            return true;
    const auto* web = exception.As<WebException>();
    return web && web->Status() == WebExceptionStatus::NameResolutionFailure;
}

}
