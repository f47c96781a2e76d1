#pragma once

#include "model/player/INormalizable.h"

/// The features whose state changes with time, for example because a building is finished. The client asks each of them
/// for its next event, in this order. Then it asks the wrappers that implement `INormalizable`. If two events are due
/// at the same time, the event of the later feature is processed first.
#define VANTREL_EVENT_SOURCES(X)                                                                                       \
    X(Buildings)                                                                                                       \
    X(Technologies) X(TroopsOrders) X(World) X(CooperativeAttacks) X(ConstructionData) X(CommonData) X(Skills)         \
        X(ResourcesConversion) X(Vip) X(Inventory) X(Effects) X(Dragon) X(Hospital) X(AllianceCity)                    \
            X(AllianceTactics) X(AllianceHelp) X(Occupation) X(ExternalSlots) X(TroopsTiers)

namespace vantrel {

/// Each function returns the earliest event of its feature. Returns null if no event is due at `time` or before. The
/// function is defined next to the events of the feature.
struct EventSources {
#define X(Name) static Ref<INEvent> Name(UserEditGuard& user, DateTime time);
    VANTREL_EVENT_SOURCES(X)
#undef X
};

}
