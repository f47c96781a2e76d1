#pragma once

#include "base/Exception.h"

namespace vantrel {

class SocketException;

/// Returns true if the connection has failed, so that another attempt may succeed.
bool IsConnectionError(const ExceptionRef& exception);
/// Returns true if the device has no network connection.
bool IsNetworkUnreachable(const ExceptionRef& exception);
/// Searches the exception and its inner exceptions for a `SocketException`. Returns null if there is none.
const SocketException* FindSocketException(const ExceptionRef& exception);

}
