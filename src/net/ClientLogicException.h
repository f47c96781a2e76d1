#pragma once

#include "base/Exception.h"

namespace vantrel {

enum class ErrorCode : int32_t;

/// Thrown if an action breaks a rule of the game. The client throws it before it sends the action, or when the server
/// has refused the action.
class ClientLogicException : public Exception {
public:
    /// Creates an exception with the error code `Unknown`.
    explicit ClientLogicException(String message, ExceptionRef inner = nullptr)
        : Exception(std::move(message), std::move(inner)) {}
    ClientLogicException(ErrorCode code, String message, ExceptionRef inner = nullptr)
        : Exception(std::move(message), std::move(inner)), Code(code) {}
    VANTREL_EXCEPTION("Assets.Core.Model.Errors.ClientLogicException")

    ErrorCode Code = {};
};

}
