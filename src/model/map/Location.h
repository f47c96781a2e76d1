#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class EffectData;
class LightEffectItem;
class LocationCityData;
class LocationMineData;
class LocationStatsData;
class LocationTowerData;
class MapPos;
class Unit;

class LocationWorldData : public Object {
    VANTREL_OBJECT(LocationWorldData)
    int64_t LastUnitId = 0;
    List<Ref<Unit>> Units;  // units that are at the location or on their way to it
};

class LocationGameData : public Object {
    VANTREL_OBJECT(LocationGameData)
    bool Finalized = false;  // true if the location was closed permanently
    std::optional<DateTime> TimeFinalized;
    int64_t Revision = 0;
    DateTime NormalizationTime;
    Ref<vantrel::MapPos> MapPos;
    String Name;
    std::optional<int64_t> OccupantUserId;
    std::optional<int64_t> OccupantAllianceId;
    std::optional<DateTime> OccupationStartTime;
    Ref<LocationMineData> MineData;
    Ref<LocationTowerData> TowerData;
    Ref<LocationCityData> AllianceCityData;
    Ref<LocationWorldData> WorldData;
    Ref<LocationStatsData> StatsData;
    List<Ref<LightEffectItem>> EffectsDuringOccupation;
    Ref<vantrel::EffectData> EffectData;
};

/// A mine, tower or city that the player or the alliance holds. The client knows other locations only as a
/// `LocationNote`.
class Location : public Object {
    VANTREL_OBJECT(Location)
    int64_t Id = 0;
    Ref<LocationGameData> GameData;

    bool IsMine() const { return GameData && GameData->MineData; }
    bool IsDynamicMine() const;
    bool IsAllianceCity() const { return GameData && GameData->AllianceCityData; }
};

}
