#pragma once

#include "base/HashSet.h"
#include "model/map/UnitNote.h"
#include "model/messages/NoteManager.h"

namespace vantrel {

class MapRect;

/// The marches of others in the part of the map that the client follows.
class UnitNoteManager : public Implements<NoteManager<UnitNoteId, UnitNote>, IMapObjectRepository<UnitNote>> {
public:
    bool TryGet(const MapId& id, Ref<const UnitNote>& note) const override;

    /// Those whose way crosses the rectangle.
    List<Note> GetByMapRect(const MapRect& rect) const;
    /// Those whose way crosses one of the blocks. A block takes in the first row and column of the next ones.
    List<Note> GetByBlockIds(const List<int32_t>& blockIds, int32_t blockSize) const;
};

}
