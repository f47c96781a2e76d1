/*
 * Registers the states a unit can be in and ties their fields to short keys; states without fields
 * are told apart by type alone.
 */
#include "model/army/UnitStates.h"

#include "base/Register.h"

namespace vantrel {

// Keys are distinct only within one type: "a" and "d" recur below for other fields.
VANTREL_TYPE(UnitStateMoving, Object,
    FIELD(DepartureTime, "d"),
    FIELD(ArrivalTime, "a"),
    FIELD(OriginalTravelTime, "o"),
    FIELD(Cancelling, "c"),
    FIELD(HideInBunker, "h"),
    FIELD(UnveilTime, "u"))

VANTREL_TYPE(UnitStateInSector, Object)

VANTREL_TYPE(UnitStatePendingArrival, Object,
    FIELD(ArrivalDate, "a"))

VANTREL_TYPE(UnitStatePendingDepartureBack, Object,
    FIELD(DesiredDepartureTime, "d"))

VANTREL_TYPE(UnitStateCancelling, Object,
    FIELD(TradingUnit, "t"))

VANTREL_TYPE(UnitStateCancellationFailed, Object)

}
