#pragma once

#include "model/player/INormalizable.h"

/// What the player's state goes on by, in the order in which it is asked; after these come the wrappers that are an
/// `INormalizable`. Of events at the same time the last one goes first.
#define VANTREL_EVENT_SOURCES(X)                                                                                       \
    X(Buildings)                                                                                                       \
    X(Technologies) X(TroopsOrders) X(World) X(CooperativeAttacks) X(ConstructionData) X(CommonData) X(Skills)         \
        X(ResourcesConversion) X(Vip) X(Inventory) X(Effects) X(Dragon) X(Resurrection) X(AllianceCity)                \
            X(AllianceTactics) X(AllianceHelp) X(Occupation) X(ExternalSlots) X(TroopsTiers)

namespace vantrel {

/// Each gives its feature's earliest event that isn't later than `time`, or null, and is defined next to that event.
/// Weak: a feature may be missing.
struct EventSources {
#define X(Name) [[gnu::weak]] static Ref<INEvent> Name(UserEditGuard& user, DateTime time);
    VANTREL_EVENT_SOURCES(X)
#undef X
};

}
