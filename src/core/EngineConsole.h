#pragma once

#include <string_view>

namespace vantrel {

/// The program's own console, for what must not go through the logs: it comes before them, or isn't theirs to report.
class EngineConsole {
public:
    static void Write(std::string_view message) noexcept;
};

}
