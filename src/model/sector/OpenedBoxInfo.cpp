/*
 * Registers the fields of an opened box, three of them under keys.
 */
#include "model/sector/OpenedBoxInfo.h"

#include "base/Register.h"
#include "model/player/Resources.h"

namespace vantrel {

VANTREL_TYPE(OpenedBoxInfo, Object,
    FIELD(LastBoxId, "i"),
    FIELD(UserId, "u"),
    FIELD(Box, "b"),
    HIDDEN(UserRefreshes))

}
