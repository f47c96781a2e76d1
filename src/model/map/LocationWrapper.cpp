#include "model/map/LocationWrapper.h"

#include "core/AppModel.h"
#include "model/alliance/AllianceTowerWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/map/Location.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/MapOutput.h"
#include "model/map/UnitWrapper.h"
#include "model/map/UserNoteManager.h"
#include "model/player/UserWrapper.h"
#include "net/game/ServerTimeManager.h"

namespace vantrel {

List<Ref<Location>> LocationWrapperReadOnly::GetByIds(const List<int64_t>& ids) const {
    auto locations = List<Ref<Location>>::New();
    if (!ids) return locations;
    for (const int64_t id : ids)
        if (auto location = CachedLocations.FirstOrDefault([&](const auto& each) { return each->Id == id; }))
            locations.Add(std::move(location));
    return locations;
}

void LocationWrapper::UpdateLocations(const List<Ref<Location>>& locations) {
    for (const auto& location : locations) {
        if (!location->GameData) continue;
        const auto held = CachedLocations.FirstOrDefault([&](const auto& each) { return each->Id == location->Id; });
        if (held)
            held->GameData = location->GameData;
        else
            CachedLocations.Add(location);
        AppModel::LocationNotes().Update(location->Id, [&](LocationNote& note) { note.Update(*location); });
    }
    RemoveUnusedLocations();
    LocationsChanged.Enqueue();
}

void LocationWrapper::UpdateRadarLocations(int32_t radarLevel, const MapOutput& found) {
    AppModel::LocationNotes().Update(found.LocationNotes);
    AppModel::UserNotes().Update(found.UserNotes);
    CachedRadarLevel = radarLevel;
    CachedRadarLocationsIds =
        found.LocationNotes ? found.LocationNotes.Select(&LocationNote::Id) : List<int64_t>::New();
    RadarLocationsLastUpdate = AppModel::ServerTime().UtcNow();
    RadarLocationLoaded.Enqueue();
}

void LocationWrapper::RemoveUnusedLocations() {
    const auto own = Owner().Units->FindOccupiedLocationIds();
    const auto towers = Owner().Alliance->Towers().OccupiedTowerIds();
    CachedLocations.RemoveAll([&](const auto& location) {
        return !own.Contains(location->Id) && !(towers && towers.Contains(location->Id));
    });
}

}
