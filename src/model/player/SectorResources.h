#pragma once

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class Resources;
class SceneObject;

/// A building whose production goes into a store of its own first.
class LocalStorageBuilding : public Object {
public:
    Ref<SceneObject> Building;
    Ref<Resources> MiningPerHour;  // what goes there
    Ref<const Resources> Limit;
};

/// What the player's sector produces and stores, by the hour.
class SectorResources : public Object {
public:
    Ref<Resources> Limit;
    Ref<Resources> MiningPerHour;              // of what reaches the account
    Ref<Resources> RealPerHour;                // with the upkeep
    Ref<Resources> RealPerHourWithoutStorage;  // as if there were no local stores; what the player is shown
    List<Ref<LocalStorageBuilding>> LocalStorageBuildings;  // absent when there are no local stores
};

}
