#include "model/alliance/AllianceNoteManager.h"

#include "core/ModelManager.h"

namespace vantrel {

VANTREL_MANAGER(AllianceNotes, AllianceNoteManager, .OnStop = &AllianceNoteManager::Clear)

}
