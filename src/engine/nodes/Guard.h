#pragma once

namespace vantrel {

class Object;

/// Logs the current exception together with the object that has caused it.
void LogFailure(const char* hook, const Object* subject) noexcept;

/// Calls a hook, an event handler or a step of a routine. Logs exceptions, so that others can still run.
template <class Call>
void Guarded(const char* hook, const Object* subject, const Call& call) noexcept {
    try {
        call();
    } catch (...) {
        LogFailure(hook, subject);
    }
}

}
