#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class AllianceCityTechnology;
class AllianceCityTechnologyType;
class ExternalBuilding;
class SceneObject;
class SceneObjectType;
enum class BuildingGroupId : int32_t;
enum class BuyableStatus : int32_t;

/// Whether each object that the player owns or could get can be bought or upgraded now, and what is missing. The
/// answers are in the objects' own `Buyable`.
class BuyingWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    /// Building types that the player may still place.
    const Dictionary<BuildingGroupId, List<Ref<const SceneObjectType>>>& AvailableBuildings() const noexcept {
        return _availableBuildings;
    }
    // Say whether that changed something, after a building of the type was removed, or placed.
    bool TryAddAvailableBuilding(const Ref<const SceneObjectType>& type);
    bool TryRemoveAvailableBuilding(const Ref<const SceneObjectType>& type);

    // What is shown for sale, the same object each time; null for a type that isn't sold.
    Ref<SceneObject> GetBuyingObject(const Ref<const SceneObjectType>& type);
    Ref<ExternalBuilding> GetBuyingExternalBuilding(int32_t typeId);
    Ref<AllianceCityTechnology> GetBuyingCityTechnology(const Ref<const AllianceCityTechnologyType>& type);

    /// After each change of what the answers depend on. Without `updateMissingObjects` the required objects are those
    /// of the last time; without `updateAll` what has reached its end, or isn't for sale, stays so.
    void Update(bool updateMissingObjects, bool updateAll);
    void UpdateOnFullUserRefresh() override;
    /// The alliance's city and its technologies.
    void UpdateCityBuyables();

    /// Whether the server sells such things for gold, without the work they take.
    static bool IsSoldAtOnce(const SceneObject& object);
    /// Whether the object's next level can be bought for gold at once.
    static bool IsInstantUpgradeAvailable(const SceneObject& object);
    static bool IsInstantUpgradeAvailable(const ExternalBuilding& building);

protected:
    void SetUp() override { UpdateOnFullUserRefresh(); }

private:
    void AddAll();
    void InitAvailableBuildings();
    bool IsAvailable(const SceneObjectType& type) const;
    void UpdateBuyable(const SceneObject& object, bool updateMissingObjects, bool updateAll) const;
    BuyableStatus GetBuyStatus(const SceneObject& object, bool instantBuy) const;
    bool ObjectOfSameGroupInProgress(const SceneObject& object) const;
    bool ResearchersAreBusy(const SceneObject& technology) const;
    void UpdateBuyable(const Ref<ExternalBuilding>& building, bool updateMissingObjects, bool updateAll) const;
    void UpdateCityBuyable() const;
    void UpdateCityTechnologiesBuyable();

    Dictionary<BuildingGroupId, List<Ref<const SceneObjectType>>> _availableBuildings =
        Dictionary<BuildingGroupId, List<Ref<const SceneObjectType>>>::New();
    Dictionary<int32_t, Ref<SceneObject>> _buyingObjects = Dictionary<int32_t, Ref<SceneObject>>::New();
    Dictionary<int32_t, Ref<ExternalBuilding>> _buyingExternalBuildings =
        Dictionary<int32_t, Ref<ExternalBuilding>>::New();
    Dictionary<int32_t, Ref<AllianceCityTechnology>> _buyingAllianceCityTechs =
        Dictionary<int32_t, Ref<AllianceCityTechnology>>::New();
    bool _addedAll = false;
    // Of the last update.
    int32_t _upgradingTechnologiesCount = 0;
    int32_t _researchingTechnologiesCount = 0;
    List<DateTime> _technologyFinishTimes;
    List<Ref<SceneObject>> _buildingsInProgress;
};

}
