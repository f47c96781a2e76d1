#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class Resources;
class Unit;
class UserCooperativeAttackData;
class UserEditGuard;
class UserResourceFlow;

/// The units on the world map that concern the player. This class also counts what players can do only a limited number
/// of times, such as robberies and missile strikes.
class UserWorldData : public Object {
    VANTREL_OBJECT(UserWorldData)
    int64_t LastUnitId = 0;
    List<Ref<Unit>> Units;  // the player's own units and those that concern the player
    int32_t RobberyCounter = 0;  // robberies that are available now
    bool WasUserCheatGrabFixed = false;
    DateTime LastTimeVipActivatorUsed;
    std::optional<DateTime> NextAvailableRobberyDate;
    int32_t MissileStrikesCounter = 0;  // missile strikes that are available now
    std::optional<DateTime> NextAvailableMissileStrikeDate;
    int32_t DrawingCaravansSentToday = 0;
    int32_t ResourceCaravansSentToday = 0;
    List<Ref<UserResourceFlow>> ResourcesFlow;  // one entry for each other player
    Ref<Resources> IncomingResourcesToday;
    int32_t IncomingDrawingsToday = 0;
    std::optional<DateTime> LastIncomingCaravansDate;
    int32_t TradingOffersToday = 0;  // on the day of `TradingOfferDate`
    double TradingCapacityToday = 0;
    std::optional<DateTime> TradingOfferDate;
    std::optional<bool> CanNotBeAttacked;
    std::optional<DateTime> LastSectorRobberyDate;
    std::optional<DateTime> LastMissileStrikeDate;
    double ResourcesRobbed = 0;  // on the day of `LastResourcesRobbedDate`
    std::optional<DateTime> LastResourcesRobbedDate;
    Ref<UserCooperativeAttackData> CooperativeAttackData;

    void Update(UserEditGuard& user, const Ref<UserWorldData>& other);

    /// Returns when the unit arrives at its target or back home. Returns null if it doesn't move, or if the player is
    /// recalling it.
    static std::optional<DateTime> GetArrivalTime(const Unit& unit);
    /// Finds the unit that arrives first, but not later than `time`. Returns this unit, and sets `time` to the time of
    /// its arrival. Returns null and keeps `time` if there is no such unit.
    Ref<Unit> GetNextArrivedUnit(const UserEditGuard& user, DateTime& time) const;
};

}
