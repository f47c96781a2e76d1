/*
 * Maps the members of raid locations to short keys, finds a location's configuration by its type
 * id, and copies newer data into an existing location. Update() reports through the player's
 * RaidWrapper if the state of an attack target has changed.
 */
#include "model/map/RaidLocation.h"

#include "base/Register.h"
#include "model/config/StaticData.h"
#include "model/map/MapPos.h"
#include "model/map/RaidLocationType.h"
#include "model/map/RaidWrapper.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

VANTREL_TYPE(RaidLocationStoryInfo, Object,
    FIELD(StoryId, "i"),
    FIELD(StepId, "s"))

VANTREL_TYPE(RaidLocation, Object,
    FIELD(Id, "i"),
    FIELD(TypeId, "t"),
    FIELD(TimeAdded, "a"),
    FIELD(Closed, "f"),
    FIELD(MapPos, "m"),
    FIELD(Level, "l"),
    FIELD(Strength, "s"),
    FIELD(ALost, "o"),
    FIELD(Attacked, "c"),
    FIELD(StoryInfo, "r"))

Ref<const RaidLocationType> RaidLocation::Type() const {
    return StaticData::GetRaidLocationType(static_cast<int32_t>(TypeId));
}
RaidLocationKindId RaidLocation::KindId() const { return Type()->KindId; }

void RaidLocation::Update(UserEditGuard& user, const Ref<RaidLocation>& other) {
    // Has to be calculated before CopyMembers() overwrites the old values. A difference in other
    // members, such as Level, is copied without raising the event.
    const bool changed = Closed != other->Closed || Attacked != other->Attacked || Strength != other->Strength ||
                         ALost != other->ALost;
    UpdatableUtils::CopyMembers(*this, *other);
    if (changed) user.Raids().LocationChanged.Enqueue(this);
}

}
