#include "model/map/LocationWrapper.h"

#include "core/AppModel.h"
#include "model/alliance/AllianceTowerWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/map/Location.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/MapOutput.h"
#include "model/map/TroopsOrderId.h"
#include "model/map/Unit.h"
#include "model/map/UnitWrapper.h"
#include "model/player/UserPart.h"
#include "model/player/UserWrapper.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

VANTREL_USER_PART(LocationWrapper)

Ref<Location> LocationWrapperReadOnly::operator[](int64_t id) const {
    return CachedLocations.FirstOrDefault([id](const auto& each) { return each->Id == id; });
}

List<Ref<Location>> LocationWrapperReadOnly::GetByIds(const List<int64_t>& ids) const {
    auto locations = List<Ref<Location>>::New();
    if (!ids) return locations;
    for (const int64_t id : ids)
        if (const auto location = (*this)[id]) locations.Add(location);
    return locations;
}

/// Returns the owner's unit that stays at this location, or null if there is none.
Ref<Unit> LocationWrapperReadOnly::FindInSectorUnit(const Location& location, int64_t ownerId, int64_t targetId) {
    const auto& world = location.GameData->WorldData;
    if (!world || !world->Units) return nullptr;
    return world->Units.FirstOrDefault([&](const auto& unit) {
        return unit->StateInTargetSector && unit->OwnerUserId == ownerId && unit->TargetUserId == targetId &&
               unit->TargetTypeId == MapObjectTypeId::UserOrLocation;
    });
}

/// Stores the full data of locations that the player or the alliance holds.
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

/// Stores what the radar has found. The result is valid until the player's base moves or the radar gets another level.
void LocationWrapper::UpdateRadarLocations(int32_t radarLevel, const MapNotes& found) {
    found.Store();
    CachedRadarLevel = radarLevel;
    CachedRadarBase = GameData().MapPos;
    CachedRadarLocationsIds =
        found.LocationNotes ? found.LocationNotes.Select(&LocationNote::Id) : List<int64_t>::New();
    RadarLocationsLastUpdate = AppModel::ServerTime().UtcNow();
    RadarLocationLoaded.Enqueue();
}

/// Removes the full data of locations that neither the player nor the alliance holds any more.
void LocationWrapper::RemoveUnusedLocations() {
    const auto ownLocationIds = Owner().Units().FindOccupiedLocationIds();
    const auto allianceTowerIds = Owner().Alliance().Towers().OccupiedTowerIds();
    const auto unusedLocations = CachedLocations.Where([&](const auto& location) {
        return !ownLocationIds.Contains(location->Id) && !(allianceTowerIds && allianceTowerIds.Contains(location->Id));
    });
    if (unusedLocations.Count() == 0) return;
    for (const auto& location : unusedLocations) {
        CachedLocations.Remove(location);
        // The map shows the location as free until it is loaded again.
        AppModel::LocationNotes().Update(location->Id, [&](LocationNote& note) {
            if (note.OccupantUserId == AppModel::UserId()) note.OccupantUserId = std::nullopt;
        });
    }
    LocationsChanged.Enqueue();
}

}
