#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class AllianceCityTechnology;
class AllianceCityTechnologyType;
class ExternalBuilding;
class SaleableLevelInfo;
class SceneObject;
class SceneObjectType;
enum class BuildingGroupId : int32_t;
enum class BuyableStatus : int32_t;

/// What `BuyingWrapper::Update` checks. Each value also includes the ones above it.
enum class BuyingCheck {
    Resources,     // what depends on the player's resources, level and workers
    Requirements,  // the required buildings and technologies
    All,           // objects that had their highest level or weren't for sale
};

/// Determines for each object whether the player can buy or upgrade it now, and what is missing. The results are stored
/// in the `Buyable` of the object.
class BuyingWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
    /// Raised when any building has become upgradable, or isn't any more. The event for a single building is in its
    /// `Buyable`.
    const UserEvent<> OnUpgradesChanged{"Buying.OnUpgradesChanged"};

    /// Returns the types of buildings that the player can still build, by group.
    const Dictionary<BuildingGroupId, List<Ref<const SceneObjectType>>>& AvailableBuildings() const noexcept {
        return _availableBuildings;
    }
    /// Updates AvailableBuildings() after a building of this type was removed. Returns true if the list has changed.
    bool TryAddAvailableBuilding(const Ref<const SceneObjectType>& type);
    /// Updates AvailableBuildings() after a building of this type was placed. Returns true if the list has changed.
    bool TryRemoveAvailableBuilding(const Ref<const SceneObjectType>& type);

    // Objects that the shop shows for sale, or null if the type isn't sold. Each object is created on the first call.
    Ref<SceneObject> GetBuyingObject(const Ref<const SceneObjectType>& type) const;
    Ref<ExternalBuilding> GetBuyingExternalBuilding(int32_t typeId) const;
    Ref<AllianceCityTechnology> GetBuyingCityTechnology(const Ref<const AllianceCityTechnologyType>& type) const;

    /// Call this after each change that can influence whether something can be bought.
    void Update(BuyingCheck check);
    void UpdateOnFullUserRefresh() override;
    void UpdateCityBuyables();

    /// Returns true if the server's settings allow players to pay gold to get this kind of object without construction
    /// time.
    static bool IsSoldAtOnce(const SceneObject& object);
    /// Returns true if the player can pay gold to finish the next level at once.
    static bool IsInstantUpgradeAvailable(const SceneObject& object);
    static bool IsInstantUpgradeAvailable(const ExternalBuilding& building);

protected:
    void SetUp() override { UpdateOnFullUserRefresh(); }

private:
    void CreateBuyingObjects();
    void InitAvailableBuildings();
    bool IsAvailable(const SceneObjectType& type) const;
    void UpdateMissing(const SceneObject& object, BuyingCheck check) const;
    void UpdateBuyable(const SceneObject& object, BuyingCheck check) const;
    BuyableStatus GetBuyStatus(const SceneObject& object, bool instantBuy) const;
    bool HasRequiredUserLevel(const SceneObject& object, const SaleableLevelInfo& nextLevelInfo) const;
    BuyableStatus GetLimitStatus(const SceneObject& newObject) const;
    bool AreAllWorkersBusy(const SceneObject& object) const;
    bool ResearchersAreBusy(const SceneObject& technology) const;
    void UpdateBuyable(const Ref<ExternalBuilding>& building, BuyingCheck check) const;
    void UpdateCityBuyable() const;
    void UpdateCityTechnologiesBuyable();

    Dictionary<BuildingGroupId, List<Ref<const SceneObjectType>>> _availableBuildings =
        Dictionary<BuildingGroupId, List<Ref<const SceneObjectType>>>::New();
    mutable Dictionary<int32_t, Ref<SceneObject>> _buyingObjects = Dictionary<int32_t, Ref<SceneObject>>::New();
    mutable Dictionary<int32_t, Ref<ExternalBuilding>> _buyingExternalBuildings =
        Dictionary<int32_t, Ref<ExternalBuilding>>::New();
    mutable Dictionary<int32_t, Ref<AllianceCityTechnology>> _buyingAllianceCityTechs =
        Dictionary<int32_t, Ref<AllianceCityTechnology>>::New();
    bool _hasBuyingObjects = false;
    // The following values were computed in the last call of Update().
    int32_t _upgradingTechnologiesCount = 0;
    int32_t _researchingTechnologiesCount = 0;
    List<DateTime> _technologyFinishTimes;
    List<Ref<SceneObject>> _buildingsInProgress;
};

}
