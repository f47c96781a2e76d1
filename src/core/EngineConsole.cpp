/*
 * Prints messages to standard error by length, because views may lack a terminator.
 */
#include "core/EngineConsole.h"

#include <cstdio>

namespace vantrel {

void EngineConsole::Write(std::string_view message) noexcept {
    std::fprintf(stderr, "%.*s\n", static_cast<int>(message.size()), message.data());
}

}
