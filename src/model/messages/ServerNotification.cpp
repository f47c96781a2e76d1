/*
 * Registers ServerNotification, binding each field to a short key. The keys must match those in
 * the JSON that the server sends.
 */
#include "model/messages/ServerNotification.h"

#include "base/Register.h"
#include "model/alliance/AllianceNotification.h"
#include "model/alliance/LocationCityData.h"

namespace vantrel {

VANTREL_TYPE(ServerNotification, Object,
    FIELD(Type, "t"),
    FIELD(LocationId, "i"),
    FIELD(NotificationTime, "d"),
    FIELD(AllianceNotifications, "n"),
    FIELD(NewLevels, "h"),
    FIELD(Revision, "r"))

}
