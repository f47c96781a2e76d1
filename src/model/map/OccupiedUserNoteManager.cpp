#include "model/map/OccupiedUserNoteManager.h"

#include "core/ModelManager.h"

namespace vantrel {

VANTREL_MANAGER(OccupiedUserNotes, OccupiedUserNoteManager, .OnStop = &OccupiedUserNoteManager::Clear)

}
