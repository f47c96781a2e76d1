#include "model/map/LocationNoteManager.h"

#include <algorithm>

#include "base/Exception.h"
#include "base/HashSet.h"
#include "core/LogManager.h"
#include "core/ModelManager.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/StaticAllianceCityData.h"
#include "model/config/StaticData.h"
#include "model/map/CityPositionExtensions.h"
#include "model/map/Location.h"
#include "model/map/LocationWrapper.h"
#include "model/map/MapManager.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/UserGameData.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "net/ServerTimeManager.h"
#include "services/text/PlayerTexts.h"

namespace vantrel {

VANTREL_MANAGER(LocationNotes, LocationNoteManager, .OnStop = &LocationNoteManager::Clear)

static constinit Logger Log("LocationNoteManager");

using Note = LocationNoteManager::Note;

bool LocationNoteManager::TryGet(const MapId& id, Ref<const LocationNote>& note) const {
    note = (*this)[id.EntityId()];
    return static_cast<bool>(note);
}

/// Never returns null, because the callers don't check for it.
Note LocationNoteManager::GetOrUnknown(int64_t id) const {
    const auto cachedNote = (*this)[id];
    const bool isComplete = cachedNote && (cachedNote->IsMine() || cachedNote->IsTower() || cachedNote->IsCity());
    if (isComplete) return cachedNote;
    constexpr int32_t UnknownType = -1;
    const auto mine = cachedNote ? Clone(cachedNote) : New<LocationNote>();
    mine->Id = id;
    if (!cachedNote) mine->Name = "";
    mine->MineInfo = New<LocationNoteMineData>();
    mine->MineInfo->TypeId = UnknownType;
    return mine;
}

Note LocationNoteManager::GetByMapPos(MapPosStruct pos) const {
    return Find([&](const Note& note) { return note->MapPos == pos; });
}

Dictionary<int32_t, List<int64_t>> LocationNoteManager::GetLocationIdsBySegment(const List<int64_t>& ids) const {
    if (ids.IsNullOrEmpty()) return nullptr;
    return ids.GroupBy([&](int64_t id) {
        const auto note = (*this)[id];
        return note ? note->SegmentId : 0;
    });
}

List<Note> LocationNoteManager::GetByIds(const List<int64_t>& ids) const {
    if (!ids) return nullptr;
    const auto idSet = ids.ToHashSet();
    return Get([&](const Note& note) { return idSet.Contains(note->Id); });
}

namespace {

/// Decides which mines are shown to the player. The constructor reads the player's state. Get() calls its filter while
/// the cache is locked, and reading the player's state there could cause a deadlock. So create this object before you
/// call Get().
class MineFilter {
public:
    explicit MineFilter(const UserReadGuard& user)
        : _now(user.RawGameData()->NormalizationTime), _userId(user.Id()), _level(user.Experience().Level()) {}

    bool IsAlive(const LocationNote& note) const {
        if (!note.IsDynamicMine()) return _now < LocationNoteManager::GetMineStopTime(note);
        return note.MineInfo->Resources != 0 && !note.MineInfo->IsFinalizedByInactivity(_now);
    }
    /// Returns true if the player's level is within the limits of the mine. The upper limit doesn't apply if the player
    /// already occupies the mine.
    bool IsForLevel(const LocationNote& note) const {
        const auto& mine = *note.MineInfo;
        if (mine.AttackersMinimalLevel.value_or(_level) > _level) return false;
        return mine.AttackersMaximalLevel.value_or(_level) >= _level || note.OccupantUserId == _userId;
    }

private:
    const DateTime _now;
    const int64_t _userId;
    const int32_t _level;
};

}

/// The map also hides mines for players of other levels, unless the setting `ShowAllMines` is on.
List<Note> LocationNoteManager::GetByMapRect(const MapRect& rect) const {
    const MineFilter mines(AppModel::ReadUser());
    const bool showAllMines = Features()->ShowAllMines;
    return Get([&](const Note& note) {
        if (!MapManager::IsInRect(note->MapPos, rect)) return false;
        if (note->IsMine() && !mines.IsAlive(*note)) return false;
        if (note->IsMine() && !showAllMines && !mines.IsForLevel(*note)) return false;
        const bool isRemovedCity = note->IsCity() && note->Finalized;
        return !isRemovedCity;
    });
}

List<Note> LocationNoteManager::GetTowersByMapRect(const MapRect& rect) const {
    return Get([&](const Note& note) { return note->IsTower() && MapManager::IsInRect(note->MapPos, rect); });
}

List<Note> LocationNoteManager::GetCitiesByMapRect(const MapRect& rect) const {
    return Get([&](const Note& note) {
        return note->IsCity() && !note->Finalized && MapManager::IsInRect(note->MapPos, rect);
    });
}

List<Note> LocationNoteManager::GetAvailableMines() const {
    auto availableMines = List<Note>::New();
    const auto user = AppModel::ReadUser();
    const auto& radarLocationIds = user.Locations().CachedRadarLocationsIds;
    if (!radarLocationIds) return availableMines;
    const MineFilter mines(user);
    for (const int64_t id : radarLocationIds) {
        const auto note = (*this)[id];
        if (note && note->IsMine() && mines.IsAlive(*note) && mines.IsForLevel(*note)) availableMines.Add(note);
    }
    return availableMines;
}

DateTime LocationNoteManager::GetMineStopTime(const LocationNote& note) {
    if (!note.IsMine()) throw ArgumentException("location is not Mine");
    const auto& mine = *note.MineInfo;
    return mine.IsDynamic() ? mine.InactivityTime().value_or(DateTime()) : mine.TimeFound.AddDays(mine.TimeToLiveDays);
}

std::optional<TimeSpan> LocationNoteManager::GetLeftMineStopTime(const LocationNote& note) {
    if (note.IsDynamicMine() && !note.MineInfo->FreeFrom) return std::nullopt;
    return GetMineStopTime(note) - AppModel::ServerTime().UtcNow();
}

double LocationNoteManager::GetMineResourcePerHour(const LocationNote& note) {
    return note.MineInfo->ResourceTotal / note.MineInfo->TimeToLiveDays / 24;
}

double LocationNoteManager::GetMineRemainingResources(const LocationNote& note) {
    const TimeSpan remainingTime = GetMineStopTime(note) - AppModel::ServerTime().UtcNow();
    return remainingTime > TimeSpan() ? remainingTime.TotalHours() * GetMineResourcePerHour(note) : 0;
}

/// Returns true if at most this number of hours has passed since `startTime`.
static bool IsWithinHours(double hours, DateTime startTime) {
    return (AppModel::ServerTime().UtcNow() - startTime).TotalHours() <= hours;
}

bool LocationNoteManager::IsAllianceCityUnderNoviceProtection(const Note& note) {
    const auto& cities = StaticData::Current()->AllianceCityData;
    return note && note->IsCity() && cities && Features()->AllianceCitiesEnabled &&
           IsWithinHours(cities->AllianceCityProtectionPeriodHours, note->CityInfo->TimeCreated);
}

bool LocationNoteManager::IsAllianceCitiesUnderNoviceProtection(const List<int64_t>& ids) const {
    return ids && ids.Any([&](int64_t id) { return IsAllianceCityUnderNoviceProtection((*this)[id]); });
}

bool LocationNoteManager::IsAllianceCityInDowngradeBlockingPeriod(const Note& note) {
    const auto& cities = StaticData::Current()->AllianceCityData;
    return note && note->IsCity() && note->CityInfo->LastDowngradeTime && cities &&
           IsWithinHours(cities->DowngradeBlockingPeriodHours, *note->CityInfo->LastDowngradeTime);
}

void LocationNoteManager::Update(const Location& location) {
    Update(location.Id, [&](LocationNote& note) { note.Update(location); });
}

void LocationNoteManager::UpdateAllianceOwner(const List<int64_t>& ids, std::optional<int64_t> allianceId) {
    for (const int64_t id : ids) {
        if (!Contains(id)) Log.WarnFormat("Tower note does not finded [id: {0}]", id);
        Update(id, [&](LocationNote& note) { note.OccupantAllianceId = allianceId; });
    }
}

/// Nobody occupies a closed location, and a closed dynamic mine is empty. Only logs a warning if the location isn't
/// cached.
void LocationNoteManager::FinalizeLocation(int64_t id) {
    if (!Contains(id)) Log.WarnFormat("Location note does not finded [id: {0}]", id);
    // Update() does nothing if the location isn't cached.
    Update(id, [](LocationNote& note) {
        note.OccupantUserId = std::nullopt;
        note.Finalized = true;
        if (note.IsDynamicMine()) note.MineInfo->Resources = 0;
    });
}

/// Only logs a warning if the location isn't cached or isn't a dynamic mine.
void LocationNoteManager::RemoveDynamicMineOccupant(int64_t id, DateTime freeFrom) {
    const auto cachedNote = (*this)[id];
    if (!cachedNote || !cachedNote->IsDynamicMine())
        return Log.WarnFormat("Location note does not finded [id: {0}]", id);
    Update(id, [&](LocationNote& note) {
        note.OccupantUserId = std::nullopt;
        note.MineInfo->FreeFrom = freeFrom;
    });
}

bool LocationNoteManager::ValidateCityPos(int32_t x, int32_t y) const {
    if (!Features()->AllianceCitiesEnabled) return false;
    const int32_t distanceBetweenCities = StaticData::Current()->AllianceCityData->CityBlockSize;
    const MapPosStruct pos(x, y);
    const auto areaWithoutCities = MapRectStruct(x, x, y, y).AddArea(distanceBetweenCities);
    const auto isInTheWay = [&](const Note& note) {
        if (!note->MapPos) return false;
        return note->MapPos == pos || (note->IsCity() && areaWithoutCities.Contains(*note->MapPos));
    };
    return !Find(isInTheWay);
}

bool LocationNoteManager::ValidateCityPosV2(MapPosStruct pos, List<MapPosStruct>& occupiedCells) const {
    if (!Features()->AllianceCitiesEnabled) return false;
    const auto ownAllianceId = AppModel::ReadUser().Alliance().UserAllianceId();
    // Each city has a border of this width. The borders of two cities must not overlap.
    const int32_t borderWidth = StaticData::Current()->AllianceCityData->CityBlockSize;
    const auto newCityRect = CityPositionExtensions::GetCityRect(pos);
    const auto newCityWithBorder = newCityRect.AddArea(borderWidth);
    const auto isTooClose = [&](const LocationNote& city, MapPosStruct cityPos) {
        // Another city can't stand at the same position. The alliance's own city is no exception, because it can't move
        // to the position that it already has.
        if (cityPos == pos) return true;
        // A city leaves its old place when it moves. So apart from that position, the alliance's own city is never in
        // the way.
        if (ownAllianceId && city.CityInfo->AllianceId == ownAllianceId) return false;
        return newCityWithBorder.Intersects(CityPositionExtensions::GetCityRect(cityPos).AddArea(borderWidth));
    };
    return !Find([&](const Note& note) {
        if (!note->MapPos) return false;
        if (note->IsCity()) return isTooClose(*note, *note->MapPos);
        if (newCityRect.Contains(*note->MapPos)) occupiedCells.Add(*note->MapPos);
        return false;
    });
}

void LocationNoteManager::ValidateSectorPosV2(MapPosStruct pos, List<MapPosStruct>& occupiedCells) const {
    if (!Features()->SectorTeleportationV2->Enabled) return;
    const auto baseRect = CityPositionExtensions::GetSectorRect(pos);
    for (const auto& note : Get()) {
        if (!note->MapPos) continue;
        const MapPosStruct otherPos = *note->MapPos;
        if (!note->IsCity()) {
            if (baseRect.Contains(otherPos)) occupiedCells.Add(otherPos);
            continue;
        }
        // Add the cells that the base and the city have in common.
        const auto cityRect = CityPositionExtensions::GetCityRect(otherPos);
        for (int32_t x = std::max(cityRect.X1, baseRect.X1); x <= std::min(cityRect.X2, baseRect.X2); ++x)
            for (int32_t y = std::max(cityRect.Y1, baseRect.Y1); y <= std::min(cityRect.Y2, baseRect.Y2); ++y)
                occupiedCells.Add({x, y});
    }
}

bool LocationNoteManager::ValidatePosition(MapPosStruct pos) const {
    return !Find([&](const Note& note) {
        return note->MapPos &&
               (note->MapPos == pos ||
                (note->IsCity() && CityPositionExtensions::GetCityRect(*note->MapPos).Contains(pos)));
    });
}

/// Cleans the names of cities. Players can't choose the names of other locations.
void LocationNoteManager::Complete(LocationNote& note) const {
    if (note.IsCity()) note.Name = PlayerTexts::CleanName(note.Name);
}

}
