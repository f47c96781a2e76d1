/*
 * Combines the parts of map ids into hash codes, and gives out the entity id as a number or text.
 */
#include "model/map/MapId.h"

#include "base/Equality.h"
#include "base/Exception.h"
#include "base/text/Format.h"

namespace vantrel {

int32_t UnitNoteId::GetHashCode() const noexcept {
    return static_cast<int32_t>((HashOf(UnitId) * 397 ^ HashOf(OwnerUserId)) * 397 ^ HashOf(TargetUserId));
}

int64_t MapId::EntityId() const {
    if (!_entityId) throw InvalidOperationException("_entityId == null");
    return *_entityId;
}

int32_t MapId::GetHashCode() const noexcept {
    // An unset field hashes like 0, so a base 5 and an outpost (5, 0) share a hash code, and only
    // operator== tells them apart.
    const int32_t own = static_cast<int32_t>(HashOf(_entityId.value_or(0)) * 397 ^ HashOf(_slotId.value_or(0))) * 397;
    return _unitNoteId ? own ^ _unitNoteId->GetHashCode() : own;
}

String MapId::ToString() const { return _entityId ? Format("{0}", *_entityId) : ""; }

}
