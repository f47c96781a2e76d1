/*
 * Registers the fields of a click collection under short keys, leaving `Building` off the list.
 */
#include "model/sector/ClickedBuildingInfo.h"

#include "base/Register.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"

namespace vantrel {

VANTREL_TYPE(ClickedBuildingInfo, Object,
    FIELD(ClickId, "c"),
    FIELD(BuildingId, "i"),
    FIELD(CollectedResources, "r"),
    HIDDEN(CollectedBefore))

}
