/*
 * Registers the player's outpost slots and buildings, derives a slot's map id from the current
 * user's id and the slot id, and merges newer data into the existing slot list.
 */
#include "model/economy/ExternalSlotsData.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/economy/ExternalBuilding.h"
#include "model/map/MapPos.h"
#include "model/player/UpdatableUtils.h"

namespace vantrel {

VANTREL_TYPE(ExternalSlot, Object,
    FIELD(Id, "i"),
    FIELD(Pos, "p"),
    FIELD(KindId, "t"),
    FIELD(IsAllocating, "a"))

VANTREL_TYPE(ExternalBuildingsData, Object,
    FIELD(Screws, "s"),
    FIELD(NextBuildingId, "i"),
    FIELD(Buildings, "b"))

VANTREL_TYPE(ExternalSlotsData, Object,
    FIELD(NextSlotId, "i"),
    FIELD(Slots, "s"),
    FIELD(BuildingsData, "b"),
    FIELD(AdditionalSlotsCount, "a"),
    FIELD(OccupiedAdditionalSlotsCount, "o"))

MapId ExternalSlot::GetMapId() const { return MapId(AppModel::UserId(), Id); }

// `other` must not be null.
void ExternalSlotsData::Update(UserEditGuard& user, const Ref<ExternalSlotsData>& other) {
    auto slots = Slots;
    UpdatableUtils::UpdateAll(user, slots, other->Slots);
    UpdatableUtils::CopyMembers(*this, *other);
    // Put back last, because CopyMembers replaces the members with those of `other`, which would
    // discard the list that UpdateAll has merged.
    Slots = slots;
}

}
