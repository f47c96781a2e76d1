#pragma once

#include "base/Exception.h"

namespace vantrel {

class ConnectionErrorHandler {
public:
    /// Whether it was the connection that failed, so that trying again may help.
    static bool IsConnectionError(const ExceptionRef& exception);
};

}
