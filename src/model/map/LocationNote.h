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
    std::optional<DateTime> FreeFrom;  // of a dynamic mine that nobody occupies
    std::optional<double> Resources;  // left in a dynamic mine

    bool IsDynamic() const noexcept { return Resources.has_value(); }
    /// When a dynamic mine that nobody takes will be gone; absent while somebody has it.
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
    /// The city's own flag in a tournament; null without one.
    Ref<AllianceCityFlag> GetAllianceCityFlag(int64_t locationNoteId, int32_t tournamentId) const;
    /// Whether the city takes part in the tournament.
    bool ShouldHaveDummyFlag(int64_t locationNoteId, int32_t tournamentId) const;
    /// Whether it doesn't take part in the one in which the player's alliance does, if any.
    bool HasDummyFlag(std::optional<int32_t> activeTournamentId) const;
};

/// What everybody may know of a mine, a tower or an alliance's city. It has the part of its kind.
class LocationNote : public Implements<Object, IMapObject> {
    VANTREL_OBJECT(LocationNote)
    int64_t Id = 0;
    int32_t SegmentId = 0;  // of the game servers: requests about the location go there
    int64_t Hash = 0;
    int64_t Revision = 0;
    Ref<vantrel::MapPos> MapPos;  // a city's centre
    String Name;
    std::optional<int64_t> OccupantUserId;
    std::optional<int64_t> OccupantAllianceId;
    std::optional<DateTime> OccupationStartTime;
    bool Finalized = false;  // closed for good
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
    /// Also true for anything but a dynamic mine.
    bool IsExpiredDynamicMine() const;
    /// To what a location that the player holds says. A part that the location lacks stays.
    void Update(const Location& location);
    /// Of a tower or city; 0 of anything else.
    int32_t Level() const { return TowerInfo ? TowerInfo->Level : CityInfo ? CityInfo->Level : 0; }
};

}
