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

/// What the player has out on the world map, and what is allowed there today.
class UserWorldData : public Object {
    VANTREL_OBJECT(UserWorldData)
    int64_t LastUnitId = 0;
    List<Ref<Unit>> Units;  // the player's own and those that concern him
    int32_t RobberyCounter = 0;  // available now
    bool WasUserCheatGrabFixed = false;
    DateTime LastTimeVipActivatorUsed;
    std::optional<DateTime> NextAvailableRobberyDate;
    int32_t MissileStrikesCounter = 0;  // available now
    std::optional<DateTime> NextAvailableMissileStrikeDate;
    int32_t DrawingCaravansSentToday = 0;
    int32_t ResourceCaravansSentToday = 0;
    List<Ref<UserResourceFlow>> ResourcesFlow;  // with each other player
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

    /// On its way home a unit that was called back has no other arrival.
    static std::optional<DateTime> GetArrivalTime(const Unit& unit);
    /// See `FindNextDue`.
    Ref<Unit> GetNextArrivedUnit(const UserEditGuard& user, DateTime& time) const;

private:
    void RemindOfRobbery() const;
};

}
