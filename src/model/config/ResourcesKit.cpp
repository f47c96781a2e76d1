/*
 * Registers the two kit types and ties each member to a short key that is unique only within its
 * type: "l" is `FromLevel` in one and `UpperUserLevel` in the other.
 */
#include "model/config/ResourcesKit.h"

#include "base/Register.h"
#include "model/player/Resources.h"

namespace vantrel {

VANTREL_TYPE(ResourcesKit, Object,
    FIELD(Id, "i"),
    FIELD(FromLevel, "l"),
    FIELD(ToLevel, "t"),
    FIELD(Price, "p"),
    FIELD(Resources, "r"))

VANTREL_TYPE(ResourcesKitLimit, Object,
    FIELD(UpperUserLevel, "l"),
    FIELD(MaxKitsBoughtPerDay, "d"))

}
