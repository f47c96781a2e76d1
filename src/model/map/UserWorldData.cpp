/*
 * Applies newer versions of the player's world data and finds the next unit to arrive. An update
 * first merges units and joint attacks into the existing objects, then copies all members, and
 * finally puts the merged objects back. The search for arrivals reads the merged units and takes
 * each arrival time from the state of the unit's movement.
 */
#include "model/map/UserWorldData.h"

#include "base/Register.h"
#include "model/alliance/CooperativeAttack.h"
#include "model/army/Unit.h"
#include "model/army/UnitStates.h"
#include "model/army/UnitWrapper.h"
#include "model/player/FindNextDue.h"
#include "model/player/Resources.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserResourceFlow.h"

namespace vantrel {

VANTREL_TYPE(UserWorldData, Object,
    FIELD(LastUnitId, "i"),
    FIELD(Units, "u"),
    FIELD(RobberyCounter, "r"),
    FIELD(WasUserCheatGrabFixed, "z"),
    FIELD(LastTimeVipActivatorUsed, "c"),
    FIELD(NextAvailableRobberyDate, "d"),
    FIELD(MissileStrikesCounter, "s"),
    FIELD(NextAvailableMissileStrikeDate, "k"),
    FIELD(DrawingCaravansSentToday, "x"),
    FIELD(ResourceCaravansSentToday, "y"),
    FIELD(ResourcesFlow, "f"),
    FIELD(IncomingResourcesToday, "g"),
    FIELD(IncomingDrawingsToday, "o"),
    FIELD(LastIncomingCaravansDate, "t"),
    FIELD(TradingOffersToday, "a"),
    FIELD(TradingCapacityToday, "n"),
    FIELD(TradingOfferDate, "e"),
    FIELD(CanNotBeAttacked, "b"),
    FIELD(LastSectorRobberyDate, "j"),
    FIELD(LastMissileStrikeDate, "h"),
    FIELD(ResourcesRobbed, "q"),
    FIELD(LastResourcesRobbedDate, "v"),
    FIELD(CooperativeAttackData, "sca"))

/// Replaces the player's units, joint attacks and robberies by a newer version from the server.
void UserWorldData::Update(UserEditGuard& user, const Ref<UserWorldData>& other) {
    // CopyMembers() would replace the units and joint attacks by new objects. Keep the existing objects and only update
    // their content, so that references to them stay valid.
    auto units = Units;
    auto cooperativeAttackData = CooperativeAttackData;
    const auto isSameUnit = [](const Ref<Unit>& a, const Ref<Unit>& b) {
        // The new version consists of different objects, so units are matched by their `UnitRef`
        // and not by their address.
        return UnitRef(*a).Equals(UnitRef(*b));
    };
    // Must run while `Units` still holds the old list. If that has units A and B and the new one
    // has B and C, B is updated in place, C is reported as added and A as removed.
    UpdatableUtils::UpdateAll(
        user, units, other->Units, isSameUnit,
        [](UserEditGuard& user, const Ref<Unit>& unit) { user.Units().OnUnitAdded.Enqueue(unit); },
        [](UserEditGuard& user, const Ref<Unit>& unit) { user.Units().OnUnitRemoved.Enqueue(unit); });
    UpdatableUtils::Update(user, cooperativeAttackData, other->CooperativeAttackData);
    UpdatableUtils::CopyMembers(*this, *other);
    // The copy has just made both members refer to the objects of `other`. These two lines restore
    // the merged ones.
    Units = units;
    CooperativeAttackData = cooperativeAttackData;
}

std::optional<DateTime> UserWorldData::GetArrivalTime(const Unit& unit) {
    // A unit that is being recalled falls through to the next check. It has an arrival time again
    // once `StateMovingBack` is set.
    if (unit.StateMovingForward && !unit.StateMovingForward->Cancelling) return unit.StateMovingForward->ArrivalTime;
    if (unit.StateMovingBack) return unit.StateMovingBack->ArrivalTime;
    return std::nullopt;
}

Ref<Unit> UserWorldData::GetNextArrivedUnit(const UserEditGuard& user, DateTime& time) const {
    // `time` is the limit on entry and the result on return. With a limit of 12:00 and arrivals at
    // 11:50, 11:40 and 12:10, the second unit is returned and `time` becomes 11:40.
    return FindNextDueAndTime(user, Units, &UserWorldData::GetArrivalTime, time);
}

}
