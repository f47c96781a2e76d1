#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/Object.h"
#include "base/Optional.h"
#include "base/String.h"
#include "model/map/MapId.h"

namespace vantrel {

class AllianceCityCooloffData;
class AllianceCityFlag;
class AllianceCitySkin;
class LightEffectItem;
class Location;
class MapPos;
enum class ResourceTypeId : int32_t;

class LocationNoteMineData : public Object {
    VANTREL_OBJECT(LocationNoteMineData)
    int32_t TypeId = 0;
    std::optional<vantrel::ResourceTypeId> ResourceTypeId;
    double ResourceTotal = 0;
    std::optional<int64_t> MaxArtifactIssueCost;
    DateTime TimeFound;
    double TimeToLiveDays = 0;
    std::optional<DateTime> DateFinalized;
    double CollectedResourceLimit = 0;
    double CollectionTimeDelayHours = 0;
    std::optional<int32_t> AttackersMinimalLevel;
    std::optional<int32_t> AttackersMaximalLevel;
    std::optional<DateTime> FreeFrom;  // since when nobody occupies a dynamic mine
    std::optional<double> Resources;  // that are left in a dynamic mine; null for other mines

    bool IsDynamic() const noexcept { return Resources.has_value(); }
    /// Returns when an unoccupied dynamic mine will disappear. Returns null while somebody occupies the mine.
    std::optional<DateTime> InactivityTime() const;
    bool IsFinalizedByInactivity(DateTime now) const { return Known(InactivityTime()) <= now; }
};

class LocationNoteTowerData : public Object {
    VANTREL_OBJECT(LocationNoteTowerData)
    int32_t Level = 0;
    std::optional<DateTime> ConsumptionStartTime;
    std::optional<DateTime> UpgradeFinishTime;
    std::optional<int32_t> TowerBonusLevel;
};

class LocationNoteCityData : public Object {
    VANTREL_OBJECT(LocationNoteCityData)
    std::optional<int64_t> AllianceId;
    DateTime TimeCreated;
    std::optional<DateTime> LastDowngradeTime;
    int32_t Level = 0;
    double InfluenceByTechnologies = 0;
    List<Ref<AllianceCityFlag>> TournamentFlags;
    Ref<AllianceCityCooloffData> CooloffData;
    Dictionary<int64_t, int32_t> TournamentIdToLeague;
    Ref<AllianceCitySkin> ActiveSkin;

    std::optional<int32_t> GetLeagueByTournamentId(int32_t tournamentId) const;
    /// Returns the city's own flag in a tournament, or null if the city has none.
    Ref<AllianceCityFlag> GetAllianceCityFlag(int64_t locationNoteId, int32_t tournamentId) const;
    /// Returns true if `TournamentFlags` contains all flags that are in this city. Alliances capture flags from each
    /// other's cities in a tournament. The server doesn't list the city's own flag until the city has a league in the
    /// tournament. So if the result is false, callers must add this flag.
    bool IsFlagListComplete(int64_t locationNoteId, int32_t tournamentId) const;
    /// Returns true if callers must add the city's own flag to `TournamentFlags`. The server doesn't list this flag
    /// until the city has a league in the active tournament. Returns false if there is no active tournament.
    bool LacksOwnFlag(std::optional<int32_t> activeTournamentId) const;
};

/// The public data of a mine, a tower or an alliance's city. Exactly one of `MineInfo`, `TowerInfo` and `CityInfo` is
/// set.
class LocationNote : public Implements<Object, IMapObject> {
    VANTREL_OBJECT(LocationNote)
    int64_t Id = 0;
    int32_t SegmentId = 0;  // the segment of the game server that handles requests about this location
    int64_t Hash = 0;
    int64_t Revision = 0;
    Ref<vantrel::MapPos> MapPos;  // for a city, its centre
    String Name;
    std::optional<int64_t> OccupantUserId;
    std::optional<int64_t> OccupantAllianceId;
    std::optional<DateTime> OccupationStartTime;
    bool Finalized = false;  // true if the location was closed permanently
    Ref<LocationNoteMineData> MineInfo;
    Ref<LocationNoteTowerData> TowerInfo;
    Ref<LocationNoteCityData> CityInfo;
    List<Ref<LightEffectItem>> EffectItems;

    int64_t Key() const noexcept { return Id; }
    MapId GetMapId() const override { return MapId(Id); }
    bool IsMine() const noexcept { return static_cast<bool>(MineInfo); }
    bool IsTower() const noexcept { return static_cast<bool>(TowerInfo); }
    bool IsCity() const noexcept { return static_cast<bool>(CityInfo); }
    bool IsDynamicMine() const { return MineInfo && MineInfo->IsDynamic(); }
    bool HasResourcesInDynamicMine() const { return MineInfo && MineInfo->Resources.value_or(0) > 0; }
    /// Returns true if the dynamic mine is empty, or has disappeared because nobody occupied it for too long. Call this
    /// only for dynamic mines, because the result is true for all other locations.
    bool IsExpiredDynamicMine() const;
    /// Updates this public data from the full data in `location`. Fields that `location` doesn't contain stay
    /// unchanged.
    void Update(const Location& location);
    /// Returns the level of a tower or city, and 0 for mines.
    int32_t Level() const { return TowerInfo ? TowerInfo->Level : CityInfo ? CityInfo->Level : 0; }
};

}
