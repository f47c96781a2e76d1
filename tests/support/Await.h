#pragma once

#include <chrono>
#include <functional>
#include <source_location>
#include <stdexcept>
#include <string>
#include <thread>

namespace vantrel {

/// Waits until `isSo` returns true. Calls `step` every millisecond. Throws after a minute, with the place of the call.
inline void Await(const std::function<bool()>& isSo, const std::function<void()>& step = [] {},
                  std::source_location where = std::source_location::current()) {
    for (int i = 0; !isSo(); ++i) {
        if (i == 60'000)
            throw std::runtime_error("Waited in vain at " + std::string(where.file_name()) + ":" +
                                     std::to_string(where.line()));
        step();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
}

}
