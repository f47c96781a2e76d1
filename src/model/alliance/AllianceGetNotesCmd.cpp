/*
 * Hands the alliance notes from a successful answer to the shared cache, unless `_updateNotes` is
 * false.
 */
#include "model/alliance/AllianceGetNotesCmd.h"

#include "core/AppModel.h"
#include "model/alliance/AllianceNoteManager.h"

namespace vantrel {

void AllianceGetNotesCmd::OnOk(const List<Ref<AllianceNote>>& notes) {
    if (_updateNotes) AppModel::AllianceNotes().Update(notes);
}

}
