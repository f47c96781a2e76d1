#pragma once

#include <cstdint>

namespace vantrel {

class CmdErrorMessage;
enum class ErrorCode : int32_t;

/// Inserts the player's limit into `message` if `code` says that too many armies or caravans are on the way. Does
/// nothing for other errors.
void InsertMovingLimit(CmdErrorMessage& message, ErrorCode code);

}
