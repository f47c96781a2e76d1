#include "model/map/MapOutput.h"

#include "base/Register.h"
#include "model/alliance/AllianceNote.h"
#include "model/map/LocationNote.h"
#include "model/map/UserNote.h"

namespace vantrel {

VANTREL_TYPE(MapOutput, Object, "Assets.Core.Model.Gameplay.Map.MapOutput",
    FIELD(UserNotes, "n"),
    FIELD(LocationNotes, "l"),
    FIELD(AllianceNotes, "a"))

}
