/*
 * Registers the fields of Viber's configuration, without giving any a separate name string.
 */
#include "session/messenger/ViberConfig.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(ViberConfig, Object,
    FIELD(IsEnabled),
    FIELD(ViberAppId),
    FIELD(ViberApiUrl))

}
