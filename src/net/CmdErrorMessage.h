#pragma once

#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

enum class ErrorType : int32_t;

/// The content of an error popup.
class CmdErrorMessage : public Object {
public:
    String MainMessage;
    /// Details for the support.
    String ExceptionMessage;
    String Caption;
    vantrel::ErrorType ErrorMessageType = {};
};

}
