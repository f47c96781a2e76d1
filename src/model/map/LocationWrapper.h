#pragma once

#include <cstdint>

#include "base/List.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class Location;

class LocationWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> RadarLocationLoaded{"LocationWrapper.RadarLocationLoaded"};
    const UserEvent<> LocationsChanged{"LocationWrapper.LocationsChanged"};

    /// Those held by the player or his alliance, as far as they were loaded.
    List<Ref<Location>> CachedLocations = List<Ref<Location>>::New();

    /// Leaves out what isn't loaded. An absent list gives an empty one.
    List<Ref<Location>> GetByIds(const List<int64_t>& ids) const;
};

class LocationWrapper : public LocationWrapperReadOnly {
public:
    using LocationWrapperReadOnly::LocationWrapperReadOnly;

    /// Takes locations that were loaded, as far as the player or his alliance holds them.
    void UpdateLocations(const List<Ref<Location>>& locations);
    /// Forgets what neither holds any more.
    void RemoveUnusedLocations();
    void UpdateOnFullUserRefresh() override { RemoveUnusedLocations(); }
};

}
