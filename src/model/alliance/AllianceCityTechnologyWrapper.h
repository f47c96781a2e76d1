#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "core/UserEvent.h"
#include "model/alliance/AllianceLists.h"
#include "model/alliance/BaseAllianceWrapper.h"

namespace vantrel {

class AllianceCityTechnology;
class AllianceCityTechnologyLevelInfo;
class ConstructionObjInfo;
class EffectiveTechnologyLevelHistoryItem;
class Location;
class LocationCityData;
class SceneObjectType;

class AllianceCityTechnologyWrapper : public BaseAllianceWrapper {
public:
    using BaseAllianceWrapper::BaseAllianceWrapper;

    const UserEvent<> OnChanged{"AllianceCity.Technologies.OnChanged"};

    /// Returns the technologies that the alliance has ever started to research. Returns an empty list if there are
    /// none.
    List<Ref<AllianceCityTechnology>> Technologies() const;
    List<Ref<AllianceCityTechnology>> ResearchingTechnologies() const;
    /// Returns the alliance's technology of this type, or null if there is no city. If the alliance has never
    /// researched this technology, returns one with level 0, which isn't a part of Technologies().
    Ref<AllianceCityTechnology> operator[](int32_t typeId) const;
    bool HasActiveTechnology(int32_t typeId, int32_t level) const;

    // The following functions return the total bonus of all technologies in percent. A technology with a higher level
    // than the city gives only the bonus of the city's level. New members get no bonus for their troops during their
    // trial period. GetTechnologyInfluencePercents() ignores the trial period, because influence belongs to the city
    // and not to the player.
    double GetAttackBonuses(const SceneObjectType& troopsType) const;
    double GetDefenceBonus(const SceneObjectType& troopsType) const;
    double GetSpeedBonusPercent() const;
    double GetTechnologyInfluencePercents() const;

    /// Returns the past and current levels of the technologies, with the oldest first.
    const List<Ref<EffectiveTechnologyLevelHistoryItem>>& LevelsHistory() const noexcept { return _levelsHistory; }
    /// Returns by how many percent the technologies reduce the upkeep of troops. While the client computes the player's
    /// resources for a past time, this uses the technology levels of that time.
    double GetResourcesConsumptionBonusPercent() const;

    /// Stores the city whose technologies this class reads. Call this after the city was loaded. Pass null if the
    /// alliance no longer has a city.
    void SetCity(const Ref<Location>& city);

    // The following functions apply updates from the server. They do nothing if there is no city.
    void UpgradeStarted(int32_t typeId, DateTime start, DateTime finish);
    void UpgradeFinished(int32_t typeId, int32_t level);
    void AddNewLevels(const Ref<EffectiveTechnologyLevelHistoryItem>& levels);

    /// Stores the history of the technology levels that the server has sent at sign-in. This history is used until the
    /// city is loaded.
    void UpdateEffectiveTechnologies(const List<Ref<EffectiveTechnologyLevelHistoryItem>>& history) {
        _levelsHistory = OrEmpty(history);
    }

private:
    /// Returns the data of the alliance's city, or null if there is no city.
    Ref<LocationCityData> CityData() const;
    /// Returns the configuration of each technology's current level. If a technology has a higher level than the city,
    /// returns the configuration of the city's level.
    List<Ref<const AllianceCityTechnologyLevelInfo>> GetLevelInfos() const;
    double GetTroopsBonus(const SceneObjectType& troopsType, double AllianceCityTechnologyLevelInfo::* bonus) const;
    /// Returns the level of this technology and the times of its research. Adds the technology to the city if it was
    /// never researched. Returns null if there is no city.
    Ref<ConstructionObjInfo> GetOrAdd(int32_t typeId);

    Ref<Location> _city;
    List<Ref<EffectiveTechnologyLevelHistoryItem>> _levelsHistory =
        List<Ref<EffectiveTechnologyLevelHistoryItem>>::New();
};

}
