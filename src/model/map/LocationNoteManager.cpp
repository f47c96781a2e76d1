#include "model/map/LocationNoteManager.h"

#include "core/ModelManager.h"

namespace vantrel {

VANTREL_MANAGER(LocationNotes, LocationNoteManager, .OnStop = &LocationNoteManager::Clear)

}
