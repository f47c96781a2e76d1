#pragma once

#include "base/Exception.h"

namespace vantrel {

enum class ErrorCode : int32_t;

/// A rule of the game was broken, as the client or the server found.
class ClientLogicException : public Exception {
public:
    /// With the code `Unknown`.
    explicit ClientLogicException(String message, ExceptionRef inner = nullptr)
        : Exception(std::move(message), std::move(inner)) {}
    ClientLogicException(ErrorCode code, String message, ExceptionRef inner = nullptr)
        : Exception(std::move(message), std::move(inner)), Code(code) {}
    VANTREL_EXCEPTION("Assets.Core.Model.Errors.ClientLogicException")

    ErrorCode Code = {};
};

}
