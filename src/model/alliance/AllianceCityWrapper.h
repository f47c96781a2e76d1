#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "core/UserEvent.h"
#include "model/alliance/BaseAllianceWrapper.h"
#include "model/player/Buyable.h"

namespace vantrel {

class AllianceCityData;
class AllianceCityTechnologyWrapper;
class AllianceCityTechnologyWrapperReadonly;
class AllianceResources;
class Location;
class LocationCityData;

/// The city of the player's alliance. Without one, or until it is loaded, everything is 0 or empty.
class AllianceCityWrapperReadonly : public BaseAllianceWrapper {
public:
    using BaseAllianceWrapper::BaseAllianceWrapper;
    ~AllianceCityWrapperReadonly() override;

    const UserEvent<> OnChanged{"AllianceCity.OnChanged"};
    /// Whether the next level can be bought. Kept up to date by the `BuyingWrapper`.
    const Ref<AllianceObjBuyable> Buyable = New<AllianceObjBuyable>();

    bool HasAllianceCity() const { return CityData() != nullptr; }
    int32_t Level() const;
    int32_t HighestLevel() const;
    bool IsAllianceCityUpgrading() const;
    /// How many enemy cities the alliance brought down to each level.
    Dictionary<int32_t, int32_t> EnemyDowngrades() const;
    Ref<AllianceResources> Resources() const;
    /// Whether the player may decide for the city.
    bool HasCityPermissions() const;

    AllianceCityTechnologyWrapperReadonly& Technology() const;

protected:
    void SetUp() override;

    Ref<Location> _city;
    Ref<AllianceCityTechnologyWrapper> _technology;

private:
    /// Null without a city.
    Ref<LocationCityData> CityData() const;
    Ref<AllianceCityData> OwnData() const;
};

class AllianceCityWrapper : public AllianceCityWrapperReadonly {
public:
    using AllianceCityWrapperReadonly::AllianceCityWrapperReadonly;

    /// Takes a city that was loaded, or the news of the held one.
    void UpdateCity(const Ref<Location>& city);
    AllianceCityTechnologyWrapper& Technology() const { return *_technology; }
};

}
