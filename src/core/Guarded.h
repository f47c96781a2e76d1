#pragma once

#include "base/Exception.h"
#include "core/LogManager.h"

namespace vantrel {

/// Logs the exception that is being caught. `failure` says what has failed, such as "WhenStarted". `subject` is the
/// object in which it failed, or null. The log then contains "WhenStarted of Buttons/Map", for example.
void LogFailure(const ILog& log, const char* failure, const Object* subject = nullptr) noexcept;

/// Runs work that must not stop its caller. An exception is logged and goes no further.
///
///     Guarded(Log, "Failed to track notifications", [&] { ... });
template <class Work>
void Guarded(const ILog& log, const char* failure, Work&& work) noexcept {
    try {
        work();
    } catch (...) {
        LogFailure(log, failure);
    }
}

/// Like Guarded(log, failure, work), but the log also names the object that failed. `subject` may be null.
template <class Work>
void Guarded(const ILog& log, const char* failure, const Object* subject, Work&& work) noexcept {
    try {
        work();
    } catch (...) {
        LogFailure(log, failure, subject);
    }
}

}
