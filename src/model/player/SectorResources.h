#pragma once

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class Resources;
class SceneObject;

/// A building with its own storage, from which the player collects the resources.
class LocalStorageBuilding : public Object {
public:
    Ref<SceneObject> Building;
    Ref<Resources> MiningPerHour;  // the production that goes into the storage
    Ref<const Resources> Limit;
};

/// The production of the player's base per hour, and the limits of its stores.
class SectorResources : public Object {
public:
    Ref<Resources> Limit;
    Ref<Resources> MiningPerHour;              // production that goes directly to the player's account
    Ref<Resources> RealPerHour;                // change of the player's account, including the upkeep
    Ref<Resources> RealPerHourWithoutStorage;  // as if no building had its own storage; shown to the player
    List<Ref<LocalStorageBuilding>> LocalStorageBuildings;  // null if buildings have no storage of their own
};

}
