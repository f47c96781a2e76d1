#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"
#include "core/UserEvent.h"

namespace vantrel {

class AllianceResources;
class ExternalBuildingPrice;
class RequiredCityTechnology;
class RequiredObject;
class Resources;

VANTREL_ENUM(BuyableStatus, int32_t, CanBeBought = 0, CannotBeBought = 1, NotEnoughResources = 2,
             RequiredObjectsMissing = 3, ObjectsOfSameGroupInProgress = 4, ObjectsLimitReached = 5,
             MaximumLevelReached = 6, ExistingObjectsOfSameTypeShouldHaveMaxLevel = 7, LowUserLevel = 8,
             AllianceRankIsTooLow = 9, UniversalConstractionWorkerNeeds = 10)

/// Whether an object can be bought or upgraded now, and what is missing.
class Buyable : public Object {
public:
    BuyableStatus Status = BuyableStatus::CanBeBought;
    BuyableStatus StatusForInstantBuying = BuyableStatus::CanBeBought;
    // What is missing; absent when nothing is. Amounts of what there is more than enough of are negative.
    Ref<Resources> MissingResourceForInstantBuying;
    Ref<Resources> MissingResources;
    int32_t MissingConstructionBlocks = 0;
    List<Ref<const RequiredObject>> MissingObjects;
    /// One of the two statuses changed.
    const UserEvent<> OnChanged{"Buyable.OnChanged"};

    bool IsLocked() const noexcept {
        return Status != BuyableStatus::CanBeBought && Status != BuyableStatus::NotEnoughResources &&
               Status != BuyableStatus::ObjectsOfSameGroupInProgress;
    }
};

/// Of the alliance's city, and of each of its technologies.
class AllianceObjBuyable : public Object {
public:
    BuyableStatus Status = BuyableStatus::CanBeBought;
    // Absent when nothing is missing.
    Ref<AllianceResources> MissingResources;
    Dictionary<int32_t, int32_t> MissingDowngrades;  // of enemy cities, by their level
    int32_t MissingEmittersCount = 0;
    List<Ref<const RequiredCityTechnology>> MissingTechnologies;
    /// The status changed.
    const UserEvent<> OnChanged{"AllianceBuyable.OnChanged"};
};

class ExternalBuildingBuyable : public Object {
public:
    BuyableStatus Status = BuyableStatus::CanBeBought;
    // Absent when nothing is missing.
    Ref<ExternalBuildingPrice> MissingResources;
    List<Ref<const RequiredObject>> MissingObjects;
    /// The status changed.
    const UserEvent<> OnChanged{"ExternalBuildingBuyable.OnChanged"};
};

}
