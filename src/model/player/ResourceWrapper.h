#pragma once

#include <cstdint>

#include "base/Ref.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class Resources;
class SectorResources;
class UserAccount;
enum class ResourceTypeId : int32_t;

/// The player's resources, and the current production and consumption.
class ResourceWrapper : public FeatureWrapper {
public:
    explicit ResourceWrapper(UserWrapper& owner);

    // Each normalization computes these values. They are 0 before the first one. `ResourcesLimit` is how much the
    // player can store. The other members are amounts per hour.
    Ref<const Resources> ResourcesPerHour;
    Ref<const Resources> ResourcesLimit;
    Ref<const Resources> ResourcesConsumedByTroops;  // negative
    Ref<const Resources> ResourcesMiningPerHour;

    const Ref<UserAccount>& Data() const;
    /// Returns the player's resources. This object changes when the resources change, so clone it to keep the current
    /// values.
    const Ref<Resources>& Raw() const;
    /// Returns true if the player can pay this price. Careful: null isn't a price of 0, so this function returns false
    /// for it.
    bool IsEnough(const Ref<const Resources>& resources) const;

    /// Returns how much of each resource still fits into the player's storage. Returns null if there is no limit or if
    /// it isn't known yet.
    Ref<const Resources> GetRoom() const;

    /// Raises the player's negative amounts to 0. Gold and topazes can stay negative, because the player can owe them.
    /// Returns a copy of the amounts before this change.
    Ref<Resources> Threshold();
    /// Like Threshold(), but also reduces the player's resources to `max`.
    Ref<Resources> Threshold(const Resources& max);

    /// Returns which resource a building produces, so that screens can name it. If there are several, returns the first
    /// one in the order money, uranium, future plasma, titanite.
    static ResourceTypeId GetResourceTypeId(const Ref<const Resources>& resources);

    /// Replaces the player's resources by this object, without copying it. So later changes of the object also change
    /// the player's resources.
    void Set(const Ref<Resources>& resources);
    void Add(const Resources& resources);
    /// Takes these resources from the player. Doesn't check if the player has enough.
    void Subtract(const Resources& resources);
    /// Stores the production, the upkeep and the storage limits that the last normalization has computed.
    void Cache(const SectorResources& sectorResources, const Ref<Resources>& troopsResources);
    /// Updates the player's level, experience and resources from the server's answer to a command.
    void UpdateAccount(const Ref<UserAccount>& account);
};

}
