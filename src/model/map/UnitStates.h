#pragma once

#include <optional>

#include "base/DateTime.h"
#include "base/Object.h"
#include "base/TimeSpan.h"

namespace vantrel {

/// On the way to the target or home.
class UnitStateMoving : public Object {
    VANTREL_OBJECT(UnitStateMoving)
    DateTime DepartureTime;
    DateTime ArrivalTime;
    TimeSpan OriginalTravelTime;
    bool Canceling = false;  // of a way there: the player has called it back
    bool HideInBunker = false;  // once it is home
    std::optional<DateTime> UnveilTime;  // the target doesn't see it before
};

/// Staying at the target.
class UnitStateInSector : public Object {
    VANTREL_OBJECT(UnitStateInSector)
};

/// Arrived or just sent: the server has yet to tell what happens.
class UnitStatePendingArrival : public Object {
    VANTREL_OBJECT(UnitStatePendingArrival)
    std::optional<DateTime> ArrivalDate;
};

class UnitStatePendingDepartureBack : public Object {
    VANTREL_OBJECT(UnitStatePendingDepartureBack)
    DateTime DesiredDepartureTime;
};

class UnitStateCanceling : public Object {
    VANTREL_OBJECT(UnitStateCanceling)
    bool TradingUnit = false;
};

class UnitStateCancelationFailed : public Object {
    VANTREL_OBJECT(UnitStateCancelationFailed)
};

}
