#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/List.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class Location;
class MapOutput;

class LocationWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> RadarLocationLoaded{"LocationWrapper.RadarLocationLoaded"};
    const UserEvent<> LocationsChanged{"LocationWrapper.LocationsChanged"};

    /// Those held by the player or his alliance, as far as they were loaded.
    List<Ref<Location>> CachedLocations = List<Ref<Location>>::New();

    // What the player's radar has found, and with which level when.
    int32_t CachedRadarLevel = 0;
    List<int64_t> CachedRadarLocationsIds;
    DateTime RadarLocationsLastUpdate;

    /// Leaves out what isn't loaded. An absent list gives an empty one.
    List<Ref<Location>> GetByIds(const List<int64_t>& ids) const;
};

class LocationWrapper : public LocationWrapperReadOnly {
public:
    using LocationWrapperReadOnly::LocationWrapperReadOnly;

    /// Takes locations that were loaded, as far as the player or his alliance holds them.
    void UpdateLocations(const List<Ref<Location>>& locations);
    void UpdateRadarLocations(int32_t radarLevel, const MapOutput& found);
    /// Forgets what neither holds any more.
    void RemoveUnusedLocations();
    void UpdateOnFullUserRefresh() override { RemoveUnusedLocations(); }
};

}
