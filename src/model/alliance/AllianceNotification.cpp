/*
 * Registers an alliance event and its payload, each with its own set of short keys. The sets are
 * independent: "t" is TechId in the payload but Type in the event.
 */
#include "model/alliance/AllianceNotification.h"

#include "base/Register.h"
#include "model/alliance/AllianceResources.h"
#include "model/map/MapPos.h"

namespace vantrel {

VANTREL_TYPE(AllianceNotificationData, Object,
    FIELD(CityId, "i"),
    FIELD(EnemyCityId, "e"),
    FIELD(TechId, "t"),
    FIELD(StartTime, "s"),
    FIELD(FinishTime, "f"),
    FIELD(Position, "p"),
    FIELD(TeleportationTime, "n"),
    FIELD(AllianceResources, "r"),
    FIELD(Level, "l"),
    FIELD(DowngradeTime, "d"),
    FIELD(Name, "na"))

VANTREL_TYPE(AllianceNotification, Object,
    FIELD(Type, "t"),
    FIELD(Data, "d"),
    HIDDEN(Time))

}
