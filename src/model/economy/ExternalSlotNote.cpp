/*
 * Registers an outpost's note and its building under short field keys, and compares and hashes
 * both by their fields. Whatever takes part in a hash must also take part in the matching Equals.
 */
#include "model/economy/ExternalSlotNote.h"

#include "base/Register.h"
#include "model/economy/ExternalBuildingTypeIdExtensions.h"
#include "model/economy/ExternalSlotsData.h"
#include "model/map/MapPos.h"

namespace vantrel {

VANTREL_TYPE(ExternalBuildingInfo, Object,
    FIELD(IsBroken, "b"),
    FIELD(IsDeploying, "d"),
    FIELD(BuildingTypeId, "t"),
    FIELD(Level, "s"))

VANTREL_TYPE(ExternalSlotNote, Object,
    FIELD(SlotId, "s"),
    FIELD(MapPos, "p"),
    FIELD(KindId, "k"),
    FIELD(BuildingInfo, "b"),
    HIDDEN(UserId))

bool ExternalBuildingInfo::IsRobot() const noexcept {
    return ExternalBuildingTypeIdExtensions::IsRobot(BuildingTypeId);
}

bool ExternalBuildingInfo::Equals(const Object& other) const {
    // The exact type must match before the cast below is valid.
    if (&other.GetType() != &ThisType) return false;
    const auto& info = static_cast<const ExternalBuildingInfo&>(other);
    return IsBroken == info.IsBroken && IsDeploying == info.IsDeploying && BuildingTypeId == info.BuildingTypeId &&
           Level == info.Level;
}

int32_t ExternalBuildingInfo::GetHashCode() const {
    // Type 2 at level 3, neither broken nor deploying, gives 2 * 397 ^ 3 = 793.
    return ((IsBroken * 397 ^ IsDeploying) * 397 ^ static_cast<int32_t>(BuildingTypeId)) * 397 ^ Level;
}

bool ExternalSlotNote::Equals(const Object& other) const {
    if (&other.GetType() != &ThisType) return false;
    const auto& note = static_cast<const ExternalSlotNote&>(other);
    return SlotId == note.SlotId && AreEqual(MapPos, note.MapPos) && KindId == note.KindId &&
           AreEqual(BuildingInfo, note.BuildingInfo);
}

// KindId is left out, so notes that differ only in kind share a hash and Equals has to separate
// them.
int32_t ExternalSlotNote::GetHashCode() const {
    return static_cast<int32_t>((static_cast<size_t>(SlotId) * 397 ^ HashOf(MapPos)) * 397 ^ HashOf(BuildingInfo));
}

}
