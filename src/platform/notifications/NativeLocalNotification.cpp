/*
 * Registers the fields of a planned notification with the short keys that stand for them in its
 * JSON form.
 */
#include "platform/notifications/NativeLocalNotification.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(NativeLocalNotification, Object,
    FIELD(Id, "i"),
    FIELD(EnableSound, "s"),
    FIELD(Title, "t"),
    FIELD(Message, "m"),
    FIELD(BadgeNumber, "bn"),
    FIELD(FinishTimeSeconds, "rt"),
    FIELD(DeltaSeconds, "ds"),
    FIELD(TypeId, "ti"),
    FIELD(ServerId, "cli"))

}
