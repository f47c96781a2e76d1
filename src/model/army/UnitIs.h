#pragma once

#include <cstdint>
#include <optional>

#include "base/Ref.h"

namespace vantrel {

class Unit;
enum class TroopsOrderId : int32_t;

/// A condition for units. Conditions can be combined with `!`, `&&` and `||`.
template <class Test>
struct UnitPredicateOf {
    Test Matches;

    bool operator()(const Ref<Unit>& unit) const { return Matches(*unit); }

    constexpr auto operator!() const {
        const auto negated = [test = Matches](const Unit& unit) { return !test(unit); };
        return UnitPredicateOf<decltype(negated)>{negated};
    }
    template <class Other>
    constexpr auto operator&&(const UnitPredicateOf<Other>& other) const {
        const auto both = [a = Matches, b = other.Matches](const Unit& unit) { return a(unit) && b(unit); };
        return UnitPredicateOf<decltype(both)>{both};
    }
    template <class Other>
    constexpr auto operator||(const UnitPredicateOf<Other>& other) const {
        const auto either = [a = Matches, b = other.Matches](const Unit& unit) { return a(unit) || b(unit); };
        return UnitPredicateOf<decltype(either)>{either};
    }
};

/// One of the conditions in `UnitIs`. Some of them compare the unit with an id, for example `WithOwner(ownerId)`. This
/// id is stored in `Argument`.
struct UnitTest {
    using Id = std::optional<int64_t>;

    bool (*Test)(const Unit& unit, Id id);
    Id Argument = {};

    bool operator()(const Unit& unit) const { return Test(unit, Argument); }
};
using UnitPredicate = UnitPredicateOf<UnitTest>;

/// Conditions for units, from the point of view of the player who is signed in:
///
///     units.Where(UnitIs::ThisUser && !UnitIs::InExternalSlot())
///     units.Any(UnitIs::WithGeneral(id))
struct UnitIs {
    using Id = UnitTest::Id;

    // Conditions for the load of a unit.
    static const UnitPredicate TroopsPayload;
    static const UnitPredicate TradingPayload;
    static const UnitPredicate Troops;
    static const UnitPredicate OwnGenerals;
    static const UnitPredicate SupportGenerals;
    /// True if generals of the player are in the unit, even if the unit belongs to another player.
    static const UnitPredicate WithGenerals;

    // Conditions for the position of a unit.
    /// True if the unit is on its way to the player's base.
    static const UnitPredicate Incoming;
    static const UnitPredicate Outgoing;
    static const UnitPredicate Moving;
    static const UnitPredicate MovingBack;
    static const UnitPredicate MovingForward;
    /// True if the unit only moves between its owner's base, bunker and outposts.
    static const UnitPredicate StayingWithOwner;
    static const UnitPredicate PendingArrival;
    static const UnitPredicate PendingDepartureBack;
    static const UnitPredicate InTargetSector;
    static const UnitPredicate InThisUserSector;
    /// True for units at another player's base or at a location.
    static const UnitPredicate InOtherUserSector;
    static const UnitPredicate InBunker;

    // Conditions for the owner of a unit. Another player's unit is an `Ally` if it brings goods or reinforcements, and
    // otherwise an `Enemy`. If the player's own troops or generals travel with the unit, it is neither.
    static const UnitPredicate ThisUser;
    static const UnitPredicate Ally;
    static const UnitPredicate Enemy;

    // Conditions for the task of a unit.
    static const UnitPredicate Attack;
    static const UnitPredicate Reinforcement;
    static const UnitPredicate Intelligence;
    static const UnitPredicate MissileStrike;
    static const UnitPredicate Occupant;
    static const UnitPredicate Robber;
    static const UnitPredicate Returning;
    /// A player can have only a limited number of attacks on the map (`MarchLimits::AttackCount`). Most other marches
    /// with troops, such as reinforcements, count toward this limit too. This condition is true for all of them, but
    /// also for missile strikes and attacks on monsters, which don't count. So the caller must exclude these two.
    static const UnitPredicate MayCountAsAttack;

    static const UnitPredicate TargetedToUserOrLocation;
    static const UnitPredicate TargetedToRaidLocation;
    static const UnitPredicate TargetedToGeneralMonster;
    /// True if the unit's target is a dynamic mine. False if the mine's public data isn't loaded.
    static const UnitPredicate TargetedToDynamicMine;

    static UnitPredicate WithOwner(int64_t ownerId);
    static UnitPredicate WithTarget(int64_t targetId);
    /// True for troops with this order. Caravans have no order, so the condition is true for them only if `order` is
    /// `TroopsOrderId::All`.
    static UnitPredicate WithOrder(TroopsOrderId order);
    static UnitPredicate SupportedBy(int64_t supporterId);

    // Without an id, the following conditions are true for any general, attack, slot or location.
    static UnitPredicate WithGeneral(Id generalId = {});
    static UnitPredicate InCooperativeAttack(Id attackId = {});
    static UnitPredicate InExternalSlot(Id slotId = {});
    static UnitPredicate InLocation(Id locationId = {});
};

}
