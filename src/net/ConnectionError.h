#pragma once

#include "base/Exception.h"

namespace vantrel {

class SocketException;

/// Whether it was the connection that failed, so that trying again may help.
bool IsConnectionError(const ExceptionRef& exception);
/// Whether there is no network at all.
bool IsNetworkUnreachable(const ExceptionRef& exception);
/// Behind an exception or the exception itself; null when no socket failed.
const SocketException* FindSocketException(const ExceptionRef& exception);

}
