#pragma once

#include "model/map/UnitNote.h"
#include "model/messages/NoteManager.h"

namespace vantrel {

/// The marches of others in the part of the map that the client follows.
class UnitNoteManager : public Implements<NoteManager<UnitNoteId, UnitNote>, IMapObjectRepository<UnitNote>> {
public:
    bool TryGet(const MapId& id, Ref<const UnitNote>& note) const override;
};

}
