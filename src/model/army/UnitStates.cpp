#include "model/army/UnitStates.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UnitStateMoving, Object, "Assets.Core.Model.Gameplay.Maps.UnitStateMoving",
    FIELD(DepartureTime, "d"),
    FIELD(ArrivalTime, "a"),
    FIELD(OriginalTravelTime, "o"),
    FIELD(Canceling, "c"),
    FIELD(HideInBunker, "h"),
    FIELD(UnveilTime, "u"))

VANTREL_TYPE(UnitStateInSector, Object, "Assets.Core.Model.Gameplay.Maps.UnitStateInSector")

VANTREL_TYPE(UnitStatePendingArrival, Object, "Assets.Core.Model.Gameplay.Maps.UnitStatePendingArrival",
    FIELD(ArrivalDate, "a"))

VANTREL_TYPE(UnitStatePendingDepartureBack, Object, "Assets.Core.Model.Gameplay.Maps.UnitStatePendingDepartureBack",
    FIELD(DesiredDepartureTime, "d"))

VANTREL_TYPE(UnitStateCanceling, Object, "Assets.Core.Model.Gameplay.Maps.UnitStateCanceling",
    FIELD(TradingUnit, "t"))

VANTREL_TYPE(UnitStateCancelationFailed, Object, "Assets.Core.Model.Gameplay.Maps.UnitStateCancelationFailed")

}
