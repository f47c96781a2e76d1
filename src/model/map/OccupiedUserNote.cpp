/*
 * Maps each member of OccupiedUserNote to a one-letter key.
 */
#include "model/map/OccupiedUserNote.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(OccupiedUserNote, Object,
    FIELD(Id, "i"),
    FIELD(Level, "l"),
    FIELD(LastVisitDate, "v"))

}
