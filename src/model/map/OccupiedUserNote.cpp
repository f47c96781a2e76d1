#include "model/map/OccupiedUserNote.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(OccupiedUserNote, Object, "Assets.Core.Model.Gameplay.Maps.OccupiedUserNote",
    FIELD(Id, "i"),
    FIELD(Level, "l"),
    FIELD(LastVisitDate, "v"))

}
