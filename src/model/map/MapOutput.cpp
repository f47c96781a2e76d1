/*
 * Ties the three note lists of a map reply to their short field names, and hands each list to the
 * `AppModel` cache for its kind.
 */
#include "model/map/MapOutput.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/UserNoteManager.h"

namespace vantrel {

VANTREL_TYPE(MapNotes, Object,
    FIELD(UserNotes, "n"),
    FIELD(LocationNotes, "l"),
    FIELD(AllianceNotes, "a"))

void MapNotes::Store() const {
    AppModel::UserNotes().Update(UserNotes);
    AppModel::LocationNotes().Update(LocationNotes);
    AppModel::AllianceNotes().Update(AllianceNotes);
}

}
