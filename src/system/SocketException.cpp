/*
 * Turns a failed socket operation into an exception that carries a `SocketError` and a message.
 * System error numbers are translated through a table first, and then take the same constructor as
 * errors with their own text.
 */
#include "system/SocketException.h"

#include <cerrno>
#include <cstring>

namespace vantrel {

SocketException::SocketException(SocketError error) : SocketException(error, vantrel::ToString(error)) {}

SocketException::SocketException(SocketError error, String message) : Exception(std::move(message)), _error(error) {}

SocketException SocketException::FromSystem(int error) {
    // Two numbers may share one value: EPIPE becomes `ConnectionReset` just like ECONNRESET, so
    // callers handle both alike.
    constexpr std::pair<int, SocketError> Known[] = {
        {EACCES, SocketError::AccessDenied},
        {EPERM, SocketError::AccessDenied},
        {EADDRNOTAVAIL, SocketError::AddressNotAvailable},
        {ENETDOWN, SocketError::NetworkDown},
        {ENETUNREACH, SocketError::NetworkUnreachable},
        {ENETRESET, SocketError::NetworkReset},
        {ECONNABORTED, SocketError::ConnectionAborted},
        {ECONNRESET, SocketError::ConnectionReset},
        {EPIPE, SocketError::ConnectionReset},
        {ENOBUFS, SocketError::NoBufferSpaceAvailable},
        {ETIMEDOUT, SocketError::TimedOut},
        {ECONNREFUSED, SocketError::ConnectionRefused},
        {EHOSTDOWN, SocketError::HostDown},
        {EHOSTUNREACH, SocketError::HostUnreachable},
    };
    for (const auto& [number, known] : Known)
        if (number == error) return SocketException(known, std::strerror(error));
    // A number outside the table, such as EMFILE, loses its code here, but the message still tells
    // the system's reason.
    return SocketException(SocketError::Unknown, std::strerror(error));
}

}
