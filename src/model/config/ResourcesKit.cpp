#include "model/config/ResourcesKit.h"

#include "base/Register.h"
#include "model/player/Resources.h"

namespace vantrel {

VANTREL_TYPE(ResourcesKit, Object, "Assets.Core.Model.Static.ResourcesKit",
    FIELD(Id, "i"),
    FIELD(FromLevel, "l"),
    FIELD(ToLevel, "t"),
    FIELD(Price, "p"),
    FIELD(Resources, "r"))

VANTREL_TYPE(ResourcesKitLimit, Object, "Assets.Core.Model.Static.ResourcesKitLimit",
    FIELD(UpperUserLevel, "l"),
    FIELD(MaxKitsBoughtPerDay, "d"))

}
