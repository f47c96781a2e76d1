#pragma once

#include "base/HashSet.h"
#include "model/army/UnitNote.h"
#include "model/messages/NoteManager.h"

namespace vantrel {

class MapRect;

/// The cache of the units that the server has reported for the visible part of the map.
class UnitNoteManager : public Implements<NoteManager<UnitNoteId, UnitNote>, IMapObjectRepository<UnitNote>> {
public:
    bool TryGet(const MapId& id, Ref<const UnitNote>& note) const override;

    /// Returns the units whose path crosses the rectangle.
    List<Note> GetByMapRect(const MapRect& rect) const;
    /// Returns the units whose path crosses one of the blocks. The result can also contain units that only cross the
    /// edge of a neighbouring block.
    List<Note> GetByBlockIds(const List<int32_t>& blockIds, int32_t blockSize) const;
};

}
