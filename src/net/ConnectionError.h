#pragma once

#include "base/Exception.h"

namespace vantrel {

class SocketException;

/// Returns true if the connection has failed, so that another attempt may succeed.
bool IsConnectionError(const ExceptionRef& exception);
/// Returns true if the device has no network connection.
bool IsNetworkUnreachable(const ExceptionRef& exception);
/// Returns the exception as a SocketException, or the one that caused it. Returns null if there is none.
const SocketException* FindSocketException(const ExceptionRef& exception);

}
