#pragma once

#include "base/Enum.h"
#include "base/Exception.h"

namespace vantrel {

/// The numbers that the game and its servers use for network errors. They are the numbers of Windows, so they differ
/// from `errno` on other systems.
VANTREL_ENUM(SocketError, int32_t,
    Unknown = -1,
    AccessDenied = 10013,
    AddressNotAvailable = 10049,
    NetworkDown = 10050,
    NetworkUnreachable = 10051,
    NetworkReset = 10052,
    ConnectionAborted = 10053,
    ConnectionReset = 10054,
    NoBufferSpaceAvailable = 10055,
    TimedOut = 10060,
    ConnectionRefused = 10061,
    HostDown = 10064,
    HostUnreachable = 10065,
    HostNotFound = 11001,
    TryAgain = 11002)

class SocketException : public Exception {
public:
    explicit SocketException(SocketError error);
    /// Converts an `errno` of the operating system.
    static SocketException FromSystem(int error);

    SocketError Error() const noexcept { return _error; }
    VANTREL_EXCEPTION("System.Net.Sockets.SocketException")

private:
    SocketException(SocketError error, String message);

    SocketError _error;
};

}
