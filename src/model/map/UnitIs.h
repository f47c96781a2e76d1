#pragma once

#include <cstdint>
#include <optional>

#include "base/Ref.h"

namespace vantrel {

class Unit;
enum class TroopsOrderId : int32_t;

/// A test for units. Tests combine with `!`, `&&` and `||`.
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

/// One of those that `UnitIs` names, with the id that it was given.
struct UnitTest {
    using Id = std::optional<int64_t>;

    bool (*Test)(const Unit& unit, Id id);
    Id Argument = {};

    bool operator()(const Unit& unit) const { return Test(unit, Argument); }
};
using UnitPredicate = UnitPredicateOf<UnitTest>;

/// Picks units out of a list, as seen by the player who is signed in:
///
///     units.Where(UnitIs::ThisUser && !UnitIs::InExternalSlot())
///     units.Any(UnitIs::WithGeneral(id))
struct UnitIs {
    using Id = UnitTest::Id;

    // What it carries.
    static const UnitPredicate TroopsPayload;
    static const UnitPredicate TradingPayload;
    static const UnitPredicate Troops;
    static const UnitPredicate OwnGenerals;
    static const UnitPredicate SupportGenerals;
    /// Generals of the player, wherever they ride.
    static const UnitPredicate WithGenerals;

    // Where it is.
    /// On its way to the player, or home to him.
    static const UnitPredicate Incoming;
    static const UnitPredicate Outgoing;
    static const UnitPredicate Moving;
    static const UnitPredicate MovingBack;
    static const UnitPredicate MovingForward;
    static const UnitPredicate PendingArrival;
    static const UnitPredicate PendingDepartureBack;
    static const UnitPredicate InTargetSector;
    static const UnitPredicate InThisUserSector;
    /// Locations included.
    static const UnitPredicate InOtherUserSector;
    static const UnitPredicate InBunker;

    // Whose it is. Troops of others that the player supports are neither ally nor enemy.
    static const UnitPredicate ThisUser;
    static const UnitPredicate Ally;
    static const UnitPredicate Enemy;

    // What it was sent to do.
    static const UnitPredicate Attack;
    static const UnitPredicate Reinforcement;
    static const UnitPredicate Intelligence;
    static const UnitPredicate MissileStrike;
    static const UnitPredicate Occupant;
    static const UnitPredicate Robber;
    static const UnitPredicate Returning;

    static const UnitPredicate TargetedToUserOrLocation;
    static const UnitPredicate TargetedToRaidLocation;
    static const UnitPredicate TargetedToGeneralMonster;
    /// As far as the mine is known.
    static const UnitPredicate TargetedToDynamicMine;

    static UnitPredicate WithOwner(int64_t ownerId);
    static UnitPredicate WithTarget(int64_t targetId);
    /// `TroopsOrderId::All` matches everything, caravans too.
    static UnitPredicate WithOrder(TroopsOrderId order);
    static UnitPredicate SupportedBy(int64_t supporterId);

    // Any of them without an id.
    static UnitPredicate WithGeneral(Id generalId = {});
    static UnitPredicate InCooperativeAttack(Id attackId = {});
    static UnitPredicate InExternalSlot(Id slotId = {});
    static UnitPredicate InLocation(Id locationId = {});
};

}
