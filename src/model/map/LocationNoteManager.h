#pragma once

#include "model/map/LocationNote.h"
#include "model/messages/NoteManager.h"

namespace vantrel {

/// The mines, towers and alliance cities of which the client knows something.
class LocationNoteManager : public Implements<NoteManager<int64_t, LocationNote>, IMapObjectRepository<LocationNote>> {
public:
    bool TryGet(const MapId& id, Ref<const LocationNote>& note) const override;
};

}
