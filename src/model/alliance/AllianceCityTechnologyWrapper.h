#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "core/UserEvent.h"
#include "model/alliance/BaseAllianceWrapper.h"

namespace vantrel {

class AllianceCityTechnology;
class AllianceCityTechnologyLevelInfo;
class ConstructionObjInfo;
class EffectiveTechnologyLevelHistoryItem;
class Location;
class LocationCityData;
class SceneObjectType;

class AllianceCityTechnologyWrapperReadonly : public BaseAllianceWrapper {
public:
    using BaseAllianceWrapper::BaseAllianceWrapper;

    const UserEvent<> OnChanged{"AllianceCity.Technologies.OnChanged"};

    /// Those that were ever begun. Never absent.
    List<Ref<AllianceCityTechnology>> Technologies() const;
    List<Ref<AllianceCityTechnology>> ResearchingTechnologies() const;
    /// One that was never begun is the one for sale; null without a city.
    Ref<AllianceCityTechnology> operator[](int32_t typeId) const;
    bool HasActiveTechnology(int32_t typeId, int32_t level) const;

    // In percent. No technology is worth more than one of the city's level; who is on trial gets nothing but influence.
    double GetAttackBonuses(const SceneObjectType& troopsType) const;
    double GetDefenceBonus(const SceneObjectType& troopsType) const;
    double GetSpeedBonusPercent() const;
    double GetTechnInfluencePercents() const;

    /// The levels that counted from each date on, oldest first; may be absent.
    const List<Ref<EffectiveTechnologyLevelHistoryItem>>& LevelsHistory() const noexcept { return _levelsHistory; }
    /// Less upkeep of the troops, in percent, by the levels up to which the state is advanced.
    double GetResourcesConsumptionBonusPercent() const;

protected:
    /// Null without a city.
    Ref<LocationCityData> CityData() const;

    Ref<Location> _city;
    List<Ref<EffectiveTechnologyLevelHistoryItem>> _levelsHistory;

private:
    /// What its technologies count as.
    List<Ref<const AllianceCityTechnologyLevelInfo>> GetLevelInfos() const;
    double GetTroopsBonus(const SceneObjectType& troopsType, double AllianceCityTechnologyLevelInfo::* bonus) const;
};

class AllianceCityTechnologyWrapper : public AllianceCityTechnologyWrapperReadonly {
public:
    using AllianceCityTechnologyWrapperReadonly::AllianceCityTechnologyWrapperReadonly;

    /// After it was loaded, or null when it is gone.
    void SetCity(const Ref<Location>& city);

    // What the server tells. Each does nothing without a city.
    void UpgradeStarted(int32_t typeId, DateTime start, DateTime finish);
    void UpgradeFinished(int32_t typeId, int32_t level);
    void AddNewLevels(const Ref<EffectiveTechnologyLevelHistoryItem>& levels);

    /// The history that comes with the sign-in, as long as the city isn't loaded.
    void UpdateEffectiveTechnologies(const List<Ref<EffectiveTechnologyLevelHistoryItem>>& history) {
        _levelsHistory = history;
    }

private:
    /// Null without a city.
    Ref<ConstructionObjInfo> GetOrAdd(int32_t typeId);
};

}
