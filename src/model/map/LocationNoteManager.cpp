#include "model/map/LocationNoteManager.h"

#include "core/ModelManager.h"

namespace vantrel {

VANTREL_MANAGER(LocationNotes, LocationNoteManager, .OnStop = &LocationNoteManager::Clear)

bool LocationNoteManager::TryGet(const MapId& id, Ref<const LocationNote>& note) const {
    note = (*this)[id.EntityId()];
    return static_cast<bool>(note);
}

}
