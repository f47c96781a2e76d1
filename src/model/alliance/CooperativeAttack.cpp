/*
 * Registers the types for joint attacks with a short key for each field, and merges received data
 * into the loaded data. The player's own attacks and the alliance's attacks are held by separate
 * objects, each with its own Update(). Only the alliance's Update() compares revisions and raises
 * OnChanged.
 */
#include "model/alliance/CooperativeAttack.h"

#include "base/Register.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/CooperativeAttackWrapper.h"
#include "model/heroes/GeneralIds.h"
#include "model/map/TargetObjectTypeId.h"
#include "model/market/BlackMarketItemId.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

// A key must be unique only within its type: "d" is DefencePower here, but TroopsInfo in
// CooperativeAttackSlot.
VANTREL_TYPE(SlotTroopsInfo, Object,
    FIELD(MoneyConsumption, "m"),
    FIELD(AttackPower, "a"),
    FIELD(DefencePower, "d"),
    FIELD(Element, "e"),
    FIELD(ArrivalTime, "at"),
    FIELD(TierIdToLevel, "ti"))

VANTREL_TYPE(CooperativeAttackSlot, Object,
    FIELD(OpenerId, "i"),
    FIELD(UserId, "u"),
    FIELD(TroopsInfo, "d"))

VANTREL_TYPE(UserCooperativeAttack, Object,
    FIELD(Id, "i"),
    FIELD(TargetSectorId, "t"),
    FIELD(TargetTypeId, "k"),
    FIELD(BuffUsed, "b"),
    FIELD(BuffExpirationTime, "u"),
    FIELD(DepartureTime, "d"),
    FIELD(MovingToTargetTime, "a"),
    FIELD(Slots, "s"),
    FIELD(MaxConsumption, "m"),
    FIELD(Comment, "c"))

VANTREL_TYPE(UserCooperativeAttackData, Object,
    FIELD(NextScheduledAttackId, "n"),
    FIELD(Attacks, "a"),
    FIELD(AttacksAvailable, "c"),
    FIELD(NextAvailableAttackDate, "d"))

VANTREL_TYPE(AllianceCooperativeAttack, Object,
    FIELD(InitiatorUserId, "u"),
    FIELD(AttackId, "i"),
    FIELD(TargetSectorId, "t"),
    FIELD(BuffUsed, "b"),
    FIELD(BuffExpirationTime, "o"),
    FIELD(DepartureTime, "d"),
    FIELD(MovingToTargetTime, "a"),
    FIELD(Slots, "s"),
    FIELD(MaxConsumption, "m"),
    FIELD(Comment, "c"))

VANTREL_TYPE(AllianceCooperativeAttackData, Object,
    FIELD(Revision, "r"),
    FIELD(Attacks, "a"))

void UserCooperativeAttackData::Update(UserEditGuard& user, const Ref<UserCooperativeAttackData>& other) {
    NextScheduledAttackId = other->NextScheduledAttackId;
    // The id alone is enough to match attacks here, because all of them were started by the same
    // player.
    UpdatableUtils::UpdateAll(user, Attacks, other->Attacks, &UserCooperativeAttack::Id);
    AttacksAvailable = other->AttacksAvailable;
    NextAvailableAttackDate = other->NextAvailableAttackDate;
}

void AllianceCooperativeAttackData::Update(UserEditGuard& user, const Ref<AllianceCooperativeAttackData>& other) {
    const bool isNew = UpdatableUtils::Update(Revision, other->Revision);
    // If players 7 and 8 both have an attack with the id 1, these stay two separate attacks.
    UpdatableUtils::UpdateAll(user, Attacks, other->Attacks, [](const auto& a, const auto& b) {
        return a->InitiatorUserId == b->InitiatorUserId && a->AttackId == b->AttackId;
    });
    // Raised after the merge, so that listeners find the new attacks. The attacks are merged even
    // if the revision isn't new, but then without an event.
    if (isNew) user.Alliance().CooperativeAttack().OnChanged.Enqueue();
}

}
