#pragma once

#include <cstdint>

namespace vantrel {

class CmdErrorMessage;
enum class ErrorCode : int32_t;

/// Inserts the player's limit into the error message that too many armies or caravans are on the way. Does nothing if
/// `code` is another error.
void InsertMovingLimit(CmdErrorMessage& message, ErrorCode code);

}
