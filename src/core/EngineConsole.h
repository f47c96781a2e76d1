#pragma once

#include <string_view>

namespace vantrel {

/// Writes to the standard error stream. Only use it where the log can't be used, for example before the log exists.
class EngineConsole {
public:
    static void Write(std::string_view message) noexcept;
};

}
