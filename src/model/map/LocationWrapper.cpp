#include "model/map/LocationWrapper.h"

#include "core/AppModel.h"
#include "model/alliance/AllianceTowerWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/Unit.h"
#include "model/army/UnitWrapper.h"
#include "model/map/Location.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/MapOutput.h"
#include "model/player/UserPart.h"
#include "model/player/UserWrapper.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

VANTREL_USER_PART(LocationWrapper)

Ref<Location> LocationWrapper::operator[](int64_t id) const {
    return CachedLocations.FirstOrDefault([id](const auto& each) { return each->Id == id; });
}

List<Ref<Location>> LocationWrapper::GetByIds(const List<int64_t>& ids) const {
    auto locations = List<Ref<Location>>::New();
    if (!ids) return locations;
    for (const int64_t id : ids)
        if (const auto location = (*this)[id]) locations.Add(location);
    return locations;
}

Ref<Unit> LocationWrapper::FindInSectorUnit(const Location& location, int64_t ownerId, int64_t targetId) {
    const auto& world = location.GameData->WorldData;
    if (!world || !world->Units) return nullptr;
    return world->Units.FirstOrDefault([&](const auto& unit) {
        return unit->StateInTargetSector && unit->OwnerUserId == ownerId && unit->TargetUserId == targetId &&
               unit->TargetTypeId == MapObjectTypeId::UserOrLocation;
    });
}

/// Also updates the public data of the locations.
void LocationWrapper::UpdateLocations(const List<Ref<Location>>& locations) {
    for (const auto& location : locations) {
        if (!location->GameData) continue;
        if (const auto cachedLocation = (*this)[location->Id])
            cachedLocation->GameData = location->GameData;
        else
            CachedLocations.Add(location);
        AppModel::LocationNotes().Update(*location);
    }
    RemoveUnusedLocations();
    LocationsChanged.Enqueue();
}

/// Stores the locations that the player's radar has found. Also stores the radar's level and the position of the base,
/// because the result is outdated when the level or the position changes.
void LocationWrapper::UpdateRadarLocations(int32_t radarLevel, const MapNotes& found) {
    found.Store();
    CachedRadarLevel = radarLevel;
    CachedRadarBase = GameData().MapPos;
    CachedRadarLocationsIds =
        found.LocationNotes ? found.LocationNotes.Select(&LocationNote::Id) : List<int64_t>::New();
    RadarLocationsLastUpdate = AppModel::ServerTime().UtcNow();
    RadarLocationLoaded.Enqueue();
}

/// The public data of all locations stays cached, so that the map still shows them.
void LocationWrapper::RemoveUnusedLocations() {
    const auto ownLocationIds = Owner().Units().FindOccupiedLocationIds();
    const auto allianceTowerIds = Owner().Alliance().Towers().OccupiedTowerIds();
    const auto unusedLocations = CachedLocations.Where([&](const auto& location) {
        return !ownLocationIds.Contains(location->Id) && !(allianceTowerIds && allianceTowerIds.Contains(location->Id));
    });
    if (unusedLocations.Count() == 0) return;
    for (const auto& location : unusedLocations) {
        CachedLocations.Remove(location);
        // The player no longer occupies the location. Remove the player from the public data, so that the map shows no
        // occupant until the server sends the new one.
        AppModel::LocationNotes().Update(location->Id, [&](LocationNote& note) {
            if (note.OccupantUserId == AppModel::UserId()) note.OccupantUserId = std::nullopt;
        });
    }
    LocationsChanged.Enqueue();
}

}
