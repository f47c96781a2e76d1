#pragma once

#include <cstdint>

#include "base/Ref.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class Resources;
class SectorResources;
class UserAccount;
enum class ResourceTypeId : int32_t;

/// The player's resources, and the rates of the last step of normalization.
class ResourceWrapperReadOnly : public FeatureWrapper {
public:
    explicit ResourceWrapperReadOnly(UserWrapper& owner);

    // By the hour; nothing before the first normalization.
    Ref<const Resources> ResourcesPerHour;
    Ref<const Resources> ResourcesLimit;
    Ref<const Resources> ResourcesConsumedByTroops;  // below 0
    Ref<const Resources> ResourcesMiningPerHour;

    const Ref<UserAccount>& Data() const;
    /// The account itself, which goes on changing.
    const Ref<Resources>& Raw() const;
    /// False for an absent price.
    bool IsEnough(const Ref<const Resources>& resources) const;

    /// How much more the stores take; null where nothing limits that.
    Ref<const Resources> GetRoom() const;

    // Keep the account within its limits, of which gold and topazes have no lower one. Give a copy of it from before.
    Ref<Resources> Threshold();
    Ref<Resources> Threshold(const Resources& max);

    /// The one to show for what a building produces.
    static ResourceTypeId GetResourceTypeId(const Ref<const Resources>& resources);
};

class ResourceWrapper : public ResourceWrapperReadOnly {
public:
    using ResourceWrapperReadOnly::ResourceWrapperReadOnly;

    /// The account becomes this very record.
    void Set(const Ref<Resources>& resources);
    void Add(const Resources& resources);
    /// Doesn't look whether there is enough.
    void Substract(const Resources& resources);
    /// Keeps the rates of a step.
    void Cache(const SectorResources& sectorResources, const Ref<Resources>& troopsResources);
    /// Merges an account that a command brought.
    void UpdateAccount(const Ref<UserAccount>& account);
};

}
