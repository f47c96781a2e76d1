/*
 * Logs a caught exception, with the failed object's text if there is one.
 */
#include "core/Guarded.h"

namespace vantrel {

void LogFailure(const ILog& log, const char* failure, const Object* subject) noexcept {
    // Read before the try, because in the catch block below Current() would return the exception
    // from ToString().
    const auto exception = ExceptionRef::Current();
    try {
        log.Error(subject ? Format("{0} of {1}", failure, subject->ToString()) : String(failure), exception);
    } catch (...) {
        log.Error(failure, exception);  // ToString() has failed
    }
}

}
