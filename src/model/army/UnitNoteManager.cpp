#include "model/army/UnitNoteManager.h"

#include "base/Exception.h"
#include "core/ModelManager.h"
#include "model/map/CohenSutherlandClipping.h"
#include "model/map/MapManager.h"

namespace vantrel {

VANTREL_MANAGER(UnitNotes, UnitNoteManager, .OnStop = &UnitNoteManager::Clear)

bool UnitNoteManager::TryGet(const MapId& id, Ref<const UnitNote>& note) const {
    if (!id.UnitNoteId()) throw InvalidOperationException("Not the id of a unit");
    note = (*this)[*id.UnitNoteId()];
    return static_cast<bool>(note);
}

static bool IsCrossed(const MapRectStruct& rect, const UnitNote& note) {
    return note.From && note.To && CohenSutherlandClipping::Clip(rect, *note.From, *note.To);
}

List<UnitNoteManager::Note> UnitNoteManager::GetByMapRect(const MapRect& rect) const {
    return Get([&](const Note& note) { return IsCrossed(rect, *note); });
}

List<UnitNoteManager::Note> UnitNoteManager::GetByBlockIds(const List<int32_t>& blockIds, int32_t blockSize) const {
    const auto blocks = blockIds.Select([&](int32_t id) {
        const MapPosStruct first = *MapPosBlockExtensions::FromBlockId(id, blockSize);
        // A `MapRectStruct` includes its last column and row. So this rectangle is one column and one row larger than
        // the block, and also finds units that only cross the edge of a neighbouring block.
        return MapRectStruct(first.X, first.X + blockSize, first.Y, first.Y + blockSize);
    });
    return Get([&](const Note& note) {
        return blocks.Any([&](const MapRectStruct& block) { return IsCrossed(block, *note); });
    });
}

}
