#pragma once

#include <optional>

#include "base/DateTime.h"
#include "base/Object.h"
#include "base/TimeSpan.h"

namespace vantrel {

/// The state of a unit that is on its way to the target or back home.
class UnitStateMoving : public Object {
    VANTREL_OBJECT(UnitStateMoving)
    DateTime DepartureTime;
    DateTime ArrivalTime;
    TimeSpan OriginalTravelTime;
    bool Cancelling = false;  // true if the player has recalled the unit on its way to the target
    bool HideInBunker = false;  // true if the troops go to the bunker when they are home
    std::optional<DateTime> UnveilTime;  // when the target player can see the unit
};

/// The state of a unit that stays at its target.
class UnitStateInSector : public Object {
    VANTREL_OBJECT(UnitStateInSector)
};

/// The state of a unit that has arrived or was just sent, until the server reports the result.
class UnitStatePendingArrival : public Object {
    VANTREL_OBJECT(UnitStatePendingArrival)
    std::optional<DateTime> ArrivalDate;
};

class UnitStatePendingDepartureBack : public Object {
    VANTREL_OBJECT(UnitStatePendingDepartureBack)
    DateTime DesiredDepartureTime;
};

class UnitStateCancelling : public Object {
    VANTREL_OBJECT(UnitStateCancelling)
    bool TradingUnit = false;
};

class UnitStateCancellationFailed : public Object {
    VANTREL_OBJECT(UnitStateCancellationFailed)
};

}
