/*
 * Supplies the conditions that filter units by load, movement, owner, order and target. Each
 * condition is a plain function plus an optional id, so all of them share the type
 * `UnitPredicate`. Fixed conditions leave the id empty, and the functions at the end store their
 * argument in it. Conditions about the player read `AppModel::UserId()` when a unit is tested, so
 * a stored condition follows the player who is signed in at that moment.
 */
#include "model/army/UnitIs.h"

#include "core/AppModel.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/Unit.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/UserNoteManager.h"

namespace vantrel {

namespace {

using Id = UnitIs::Id;

template <auto Member>
constexpr UnitPredicate Has{{[](const Unit& unit, Id) { return static_cast<bool>(unit.*Member); }}};

// Gives false for a unit without a troops payload, so the negated test is true for such a unit.
// Conditions that exclude an order must therefore check the payload too, as `Enemy` does.
bool HasOrder(const Unit& unit, TroopsOrderId order) {
    return unit.TroopsPayload && unit.TroopsPayload->Order == order;
}
template <TroopsOrderId Order>
constexpr UnitPredicate SentTo{{[](const Unit& unit, Id) { return HasOrder(unit, Order); }}};

template <MapObjectTypeId TypeId>
constexpr UnitPredicate TargetedTo{{[](const Unit& unit, Id) { return unit.TargetTypeId == TypeId; }}};

bool IsOwn(const Unit& unit) { return unit.OwnerUserId == AppModel::UserId(); }
bool IsSupported(const Unit& unit) {
    return unit.TroopsPayload && unit.TroopsPayload->IsSupportedBy(AppModel::UserId());
}

// Compares the target with the unit's owner, not with the player, so it also works for other
// players' units. An outpost slot alone isn't enough, because the slot can belong to somebody
// else.
bool StaysWithOwner(const Unit& unit, Id) {
    const bool isToOwnOutpost = unit.TargetExternalSlotId && unit.OwnerUserId == unit.TargetUserId;
    return isToOwnOutpost || HasOrder(unit, TroopsOrderId::Bunker);
}

/// Returns true if the unit's target is the player. Units that only move between the player's own base, bunker and
/// outposts don't count.
bool Visits(const Unit& unit) { return unit.TargetUserId == AppModel::UserId() && !StaysWithOwner(unit, {}); }

// The same march changes its direction with the point of view. If player 7 attacks player 9, it is
// outgoing for 7 and incoming for 9 on the way there, and the reverse on the way back.
bool IsIncoming(const Unit& unit, Id) {
    return (IsOwn(unit) && (unit.StateMovingBack || unit.StatePendingDepartureBack)) ||
           (unit.StateMovingForward && Visits(unit));
}

// The support test doesn't look at the movement state. A unit that the player supports therefore
// counts as outgoing even while it stands at its target or returns.
bool IsOutgoing(const Unit& unit, Id) {
    return (IsOwn(unit) && unit.StateMovingForward) || (unit.StateMovingBack && Visits(unit)) || IsSupported(unit);
}

/// Returns true if the player's general with this id is in the unit. If `id` is empty, returns true for any general of
/// the player. The unit can belong to another player, whom the general supports.
bool HasGeneral(const Unit& unit, Id id) {
    const auto& payload = unit.TroopsPayload;
    const int64_t player = AppModel::UserId();
    if (!payload) return false;
    const bool hasSupporter = id ? payload->HasSupportGeneral(player, *id) : payload->HasSupportGenerals(player);
    if (hasSupporter) return true;
    // Supporters were tested first because they can be in another player's unit. The other
    // generals belong to the unit's owner, so they count only in the player's own unit.
    if (!IsOwn(unit)) return false;
    return id ? payload->HasNonSupportGeneral(*id) : payload->HasNonSupportGenerals();
}

}

// `constexpr` makes these objects ready before any code runs, so initializers of globals in other
// source files can already use them.
constexpr UnitPredicate UnitIs::TroopsPayload = Has<&Unit::TroopsPayload>;
constexpr UnitPredicate UnitIs::TradingPayload = Has<&Unit::TradingPayload>;
constexpr UnitPredicate UnitIs::Troops{
    {[](const Unit& unit, Id) { return unit.TroopsPayload && unit.TroopsPayload->Troops; }}};
// Looks at the generals of the unit's owner, whoever that is. Use `WithGenerals` for the generals
// of the player.
constexpr UnitPredicate UnitIs::OwnGenerals{
    {[](const Unit& unit, Id) { return unit.TroopsPayload && unit.TroopsPayload->HasNonSupportGenerals(); }}};
constexpr UnitPredicate UnitIs::SupportGenerals{{[](const Unit& unit, Id) {
    return unit.TroopsPayload && unit.TroopsPayload->GeneralsSquad && unit.TroopsPayload->HasSupportGenerals();
}}};
constexpr UnitPredicate UnitIs::WithGenerals{{&HasGeneral}};

constexpr UnitPredicate UnitIs::Incoming{{&IsIncoming}};
constexpr UnitPredicate UnitIs::Outgoing{{&IsOutgoing}};
constexpr UnitPredicate UnitIs::Moving{
    {[](const Unit& unit, Id id) { return IsIncoming(unit, id) || IsOutgoing(unit, id); }}};
constexpr UnitPredicate UnitIs::MovingBack = Has<&Unit::StateMovingBack>;
constexpr UnitPredicate UnitIs::MovingForward = Has<&Unit::StateMovingForward>;
constexpr UnitPredicate UnitIs::StayingWithOwner{{&StaysWithOwner}};
constexpr UnitPredicate UnitIs::PendingArrival = Has<&Unit::StatePendingArrival>;
constexpr UnitPredicate UnitIs::PendingDepartureBack = Has<&Unit::StatePendingDepartureBack>;
constexpr UnitPredicate UnitIs::InTargetSector = Has<&Unit::StateInTargetSector>;
// Needs a troops payload, unlike `InOtherUserSector`. A unit without one at the player's base
// matches neither of the two.
constexpr UnitPredicate UnitIs::InThisUserSector{{[](const Unit& unit, Id) {
    return unit.TargetUserId == AppModel::UserId() && unit.StateInTargetSector && unit.TroopsPayload;
}}};
constexpr UnitPredicate UnitIs::InOtherUserSector{
    {[](const Unit& unit, Id) { return unit.TargetUserId != AppModel::UserId() && unit.StateInTargetSector; }}};
constexpr UnitPredicate UnitIs::InBunker{{[](const Unit& unit, Id) {
    return IsOwn(unit) && unit.TargetUserId == AppModel::UserId() && unit.StateInTargetSector &&
           HasOrder(unit, TroopsOrderId::Bunker);
}}};

constexpr UnitPredicate UnitIs::ThisUser{{[](const Unit& unit, Id) { return IsOwn(unit); }}};
constexpr UnitPredicate UnitIs::Ally{{[](const Unit& unit, Id) {
    return !IsOwn(unit) &&
           (unit.TradingPayload || (HasOrder(unit, TroopsOrderId::Reinforcement) && !IsSupported(unit)));
}}};
constexpr UnitPredicate UnitIs::Enemy{{[](const Unit& unit, Id) {
    return !IsOwn(unit) && unit.TroopsPayload && !HasOrder(unit, TroopsOrderId::Reinforcement) && !IsSupported(unit);
}}};

constexpr UnitPredicate UnitIs::Attack = SentTo<TroopsOrderId::Attack>;
constexpr UnitPredicate UnitIs::Reinforcement = SentTo<TroopsOrderId::Reinforcement>;
constexpr UnitPredicate UnitIs::Intelligence = SentTo<TroopsOrderId::Intelligence>;
constexpr UnitPredicate UnitIs::MissileStrike = SentTo<TroopsOrderId::MissileStrike>;
constexpr UnitPredicate UnitIs::Occupant = SentTo<TroopsOrderId::Occupation>;
constexpr UnitPredicate UnitIs::Robber = SentTo<TroopsOrderId::Robbery>;
constexpr UnitPredicate UnitIs::Returning = SentTo<TroopsOrderId::Return>;
// Doesn't check the owner, so combine it with `ThisUser` to count the player's marches.
constexpr UnitPredicate UnitIs::MayCountAsAttack{{[](const Unit& unit, Id) {
    return unit.TroopsPayload && !unit.CooperativeAttackId && !unit.TroopsPayload->HasSupport() &&
           !HasOrder(unit, TroopsOrderId::Intelligence) && unit.TargetUserId != AppModel::UserId() &&
           !UserNoteManager::IsDemoUser(unit.TargetUserId);
}}};

constexpr UnitPredicate UnitIs::TargetedToUserOrLocation = TargetedTo<MapObjectTypeId::UserOrLocation>;
constexpr UnitPredicate UnitIs::TargetedToRaidLocation = TargetedTo<MapObjectTypeId::RaidLocation>;
constexpr UnitPredicate UnitIs::TargetedToGeneralMonster = TargetedTo<MapObjectTypeId::GeneralMonster>;
constexpr UnitPredicate UnitIs::TargetedToDynamicMine{{[](const Unit& unit, Id) {
    // Users and locations share one target type, so the second test tells them apart before the
    // location id is read.
    if (unit.TargetTypeId != MapObjectTypeId::UserOrLocation || !unit.TargetIsLocation()) return false;
    const auto note = AppModel::LocationNotes()[unit.TargetLocationId()];
    return note && note->IsDynamicMine();
}}};

UnitPredicate UnitIs::WithOwner(int64_t ownerId) {
    return {{[](const Unit& unit, Id id) { return unit.OwnerUserId == id; }, ownerId}};
}

UnitPredicate UnitIs::WithTarget(int64_t targetId) {
    return {{[](const Unit& unit, Id id) { return unit.TargetUserId == id; }, targetId}};
}

UnitPredicate UnitIs::WithOrder(TroopsOrderId order) {
    // The test must not capture anything, because it is stored as a function pointer. So the order
    // travels in the id as a number and is cast back here.
    const auto test = [](const Unit& unit, Id id) {
        const auto order = static_cast<TroopsOrderId>(*id);
        return order == TroopsOrderId::All || HasOrder(unit, order);
    };
    return {{test, static_cast<int64_t>(order)}};
}

UnitPredicate UnitIs::SupportedBy(int64_t supporterId) {
    return {{[](const Unit& unit, Id id) { return unit.TroopsPayload && unit.TroopsPayload->IsSupportedBy(*id); },
             supporterId}};
}

UnitPredicate UnitIs::WithGeneral(Id generalId) { return {{&HasGeneral, generalId}}; }

/// Returns a condition that is true for units in the joint attack `attackId`. Without an id, the condition is true for
/// all units in joint attacks. It is then also true for all units that contain troops or generals of several players,
/// for example for reinforcements that travel with another player's general.
UnitPredicate UnitIs::InCooperativeAttack(Id attackId) {
    const auto test = [](const Unit& unit, Id id) {
        if (id) return unit.CooperativeAttackId == id;
        return unit.CooperativeAttackId || (unit.TroopsPayload && unit.TroopsPayload->HasSupport());
    };
    return {{test, attackId}};
}

UnitPredicate UnitIs::InExternalSlot(Id slotId) {
    const auto test = [](const Unit& unit, Id id) {
        // `*id` is read only if an id was given. Units still on their way don't match, and the
        // slot can belong to any player.
        return unit.TargetExternalSlotId && unit.StateInTargetSector && (!id || *unit.TargetExternalSlotId == *id);
    };
    return {{test, slotId}};
}

UnitPredicate UnitIs::InLocation(Id locationId) {
    const auto test = [](const Unit& unit, Id id) {
        return unit.TargetIsLocation() && unit.StateInTargetSector && (!id || unit.TargetLocationId() == *id);
    };
    return {{test, locationId}};
}

}
