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
             AllianceRankIsTooLow = 9, UniversalConstructionWorkerNeeds = 10)

/// Says whether the player can buy or upgrade an object now, and what is missing.
class Buyable : public Object {
public:
    BuyableStatus Status = BuyableStatus::CanBeBought;
    BuyableStatus StatusForInstantBuying = BuyableStatus::CanBeBought;
    // The following fields are null if nothing is missing. Otherwise, both `Resources` contain the price minus what the
    // player has. So a resource is negative if the player has more of it than needed.
    Ref<Resources> MissingResourceForInstantBuying;
    Ref<Resources> MissingResources;
    int32_t MissingConstructionBlocks = 0;
    List<Ref<const RequiredObject>> MissingObjects;
    /// Raised when `Status` or `StatusForInstantBuying` has changed.
    const UserEvent<> OnChanged{"Buyable.OnChanged"};

    bool IsLocked() const noexcept {
        return Status != BuyableStatus::CanBeBought && Status != BuyableStatus::NotEnoughResources &&
               Status != BuyableStatus::ObjectsOfSameGroupInProgress;
    }
};

/// Says whether the alliance's city or one of its technologies can be upgraded, and what is missing.
class AllianceObjBuyable : public Object {
public:
    BuyableStatus Status = BuyableStatus::CanBeBought;
    // The following fields are null if nothing is missing.
    Ref<AllianceResources> MissingResources;
    /// How many cities of enemies the alliance must still downgrade. The keys are the levels that these cities must
    /// have at least after the downgrade.
    Dictionary<int32_t, int32_t> MissingDowngrades;
    int32_t MissingTowersCount = 0;
    List<Ref<const RequiredCityTechnology>> MissingTechnologies;
    /// Raised when `Status` has changed.
    const UserEvent<> OnChanged{"AllianceBuyable.OnChanged"};
};

class ExternalBuildingBuyable : public Object {
public:
    BuyableStatus Status = BuyableStatus::CanBeBought;
    // The following fields are null if nothing is missing.
    Ref<ExternalBuildingPrice> MissingResources;
    List<Ref<const RequiredObject>> MissingObjects;
    /// Raised when `Status` has changed.
    const UserEvent<> OnChanged{"ExternalBuildingBuyable.OnChanged"};
};

}
