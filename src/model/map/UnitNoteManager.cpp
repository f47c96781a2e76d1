/*
 * Finds unit notes by map id, and drops them all when the manager stops.
 */
#include "model/map/UnitNoteManager.h"

#include "base/Exception.h"
#include "core/ModelManager.h"

namespace vantrel {

VANTREL_MANAGER(UnitNotes, UnitNoteManager, .OnStop = &UnitNoteManager::Clear)

bool UnitNoteManager::TryGet(const MapId& id, Ref<const UnitNote>& note) const {
    // An id of another kind throws, whereas a missing note only gives false.
    if (!id.UnitNoteId()) throw InvalidOperationException("Not the id of a unit");
    note = (*this)[*id.UnitNoteId()];
    return static_cast<bool>(note);
}

}
