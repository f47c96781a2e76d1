/*
 * Turns the "logService:" entry of the sign-in into a settings record; invalid JSON throws, while
 * a missing entry gives a record with default values.
 */
#include "services/side/LogServiceSettings.h"

#include "base/Register.h"
#include "services/settings/SignInParameters.h"

namespace vantrel {

VANTREL_TYPE(LogServiceSettings, Object,
    FIELD(ServiceUrl, "u"),
    FIELD(NetworkTestUrls, "t"),
    FIELD(StackTraceEnabled, "s"))

Ref<LogServiceSettings> LogServiceSettings::Create(const List<String>& signInParameters) {
    return SignInParameters(signInParameters).GetRequiredJsonOrNew<LogServiceSettings>("logService:");
}

}
