#include "model/alliance/AllianceNoteManager.h"

#include "core/ModelManager.h"
#include "services/text/PlayerTexts.h"

namespace vantrel {

VANTREL_MANAGER(AllianceNotes, AllianceNoteManager, .OnStop = &AllianceNoteManager::Clear)

void AllianceNoteManager::Complete(AllianceNote& note) const {
    note.Name = PlayerTexts::CleanName(note.Name);
    // Some alliances have no short name. CleanName() would replace the empty text by "???".
    if (!String::IsNullOrEmpty(note.ShortName)) note.ShortName = PlayerTexts::CleanName(note.ShortName);
}

}
