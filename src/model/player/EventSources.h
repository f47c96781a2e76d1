#pragma once

#include "model/player/INormalizable.h"

/// The parts of the player's state that change with time. To find the next event, the client asks these parts in this
/// order, and then the wrappers that implement `INormalizable`. If several events are due at the same time, the last
/// one found is processed first.
#define VANTREL_EVENT_SOURCES(X)                                                                                       \
    X(Buildings)                                                                                                       \
    X(Technologies) X(TroopsOrders) X(World) X(CooperativeAttacks) X(ConstructionData) X(CommonData) X(Skills)         \
        X(ResourcesConversion) X(Vip) X(Inventory) X(Effects) X(Dragon) X(Resurrection) X(AllianceCity)                \
            X(AllianceTactics) X(AllianceHelp) X(Occupation) X(ExternalSlots) X(TroopsTiers)

namespace vantrel {

/// Each function returns the earliest event of its feature that is due at `time` or before, or null. The function is
/// defined next to its events. The functions are weak symbols, because a program may be linked without some features.
struct EventSources {
#define X(Name) [[gnu::weak]] static Ref<INEvent> Name(UserEditGuard& user, DateTime time);
    VANTREL_EVENT_SOURCES(X)
#undef X
};

}
