#pragma once

#include "base/Exception.h"
#include "core/LogManager.h"

namespace vantrel {

/// Does work that must stand in nobody's way: what it throws is logged and goes no further.
///
///     Guarded(Log, "Failed to track notifications", [&] { ... });
template <class Work>
void Guarded(const ILog& log, const char* failure, Work&& work) noexcept {
    try {
        work();
    } catch (...) {
        log.Error(failure, ExceptionRef::Current());
    }
}

}
