#pragma once

#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

enum class ErrorType : int32_t;

/// What an error popup shows.
class CmdErrorMessage : public Object {
public:
    String MainMessage;
    /// For the report to the support.
    String ExceptionMessage;
    String Caption;
    vantrel::ErrorType ErrorMessageType = {};
};

}
