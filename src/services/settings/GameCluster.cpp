#include "services/settings/GameCluster.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(ClusterDetails, Object, nullptr,
    FIELD(Population, "p"),
    FIELD(Locale, "l"),
    FIELD(Name, "n"))

VANTREL_TYPE(GameCluster, Object, nullptr,
    FIELD(Id, "i"),
    FIELD(Locale, "c"),
    FIELD(SegmentAddresses, "s"),
    FIELD(Details, "d"))

}
