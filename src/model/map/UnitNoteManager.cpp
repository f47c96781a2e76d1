#include "model/map/UnitNoteManager.h"

#include "core/ModelManager.h"

namespace vantrel {

VANTREL_MANAGER(UnitNotes, UnitNoteManager, .OnStop = &UnitNoteManager::Clear)

}
