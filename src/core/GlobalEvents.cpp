/*
 * Ties the fields of `GlobalMissionUiData` to short names, such as `n` for `ObjectName`.
 */
#include "core/GlobalEvents.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(GlobalMissionUiData, Object, nullptr,
    FIELD(ObjectName, "n"),
    FIELD(ObjectDescription, "d"),
    FIELD(ObjectPictureUrl, "u"))

}
