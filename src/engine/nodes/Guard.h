#pragma once

namespace vantrel {

class Object;

/// Logs the exception being handled, with the component or whatever else it comes from.
void LogFailure(const char* hook, const Object* subject) noexcept;

/// For every hook, event handler and routine step: what one throws is logged, and the others go on.
template <class Call>
void Guarded(const char* hook, const Object* subject, const Call& call) noexcept {
    try {
        call();
    } catch (...) {
        LogFailure(hook, subject);
    }
}

}
