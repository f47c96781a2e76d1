/*
 * Registers the payload of an army unit and its nested types with short field keys, and implements
 * the lookups that search the entries of supporting players.
 */
#include "model/army/TroopsPayload.h"

#include "base/Register.h"
#include "model/army/Troops.h"
#include "model/army/TroopsOrderId.h"
#include "model/economy/DrawingPart.h"
#include "model/player/Resources.h"

namespace vantrel {

// A key has meaning only within its own type: "g" holds a list of ids here, a squad in the next
// type.
VANTREL_TYPE(GeneralsSquad, Object,
    FIELD(GeneralIds, "g"))

VANTREL_TYPE(SupportGeneralsSquad, Object,
    FIELD(OwnerId, "o"),
    FIELD(Squad, "g"))

VANTREL_TYPE(SupportTroops, Object,
    FIELD(OwnerUserId, "o"),
    FIELD(Troops, "t"))

VANTREL_TYPE(TroopsPayload, Object,
    FIELD(Order, "o"),
    FIELD(Troops, "t"),
    FIELD(SupportTroops, "s"),
    FIELD(GeneralsSquad, "g"),
    FIELD(SupportGenerals, "gs"),
    FIELD(DrawingParts, "d"),
    FIELD(RobResources, "x"),
    FIELD(Resources, "r"),
    FIELD(SlotId, "si"),
    FIELD(Screws, "c"),
    FIELD(PrioritizedRobberyResourceType, "p"))

bool TroopsPayload::HasOwnerTroops() const { return Troops && !Troops->IsEmpty(); }

bool TroopsPayload::HasSupportGenerals(int64_t ownerUserId) const {
    return SupportGenerals &&
           SupportGenerals.Any([&](const auto& generals) { return generals->OwnerId == ownerUserId; });
}

// If a player has two entries, the first one wins.
Ref<SupportTroops> TroopsPayload::GetSupportTroops(int64_t userId) const {
    if (!SupportTroops) return nullptr;
    return SupportTroops.FirstOrDefault([&](const auto& troops) { return troops->OwnerUserId == userId; });
}

// Both ids must match in the same entry, so a general whom another supporter sent doesn't count.
// Entries without a squad are skipped.
bool TroopsPayload::HasSupportGeneral(int64_t ownerId, int64_t generalId) const {
    return SupportGenerals && SupportGenerals.Any([&](const auto& generals) {
        return generals->OwnerId == ownerId && generals->Squad && generals->Squad->Has(generalId);
    });
}

}
