/*
 * Maps the members of a location and its nested data to short keys, and tells dynamic mines from
 * other mines. IsDynamicMine() is defined here because it reads LocationMineData, which the header
 * only declares. IsMine() runs first, so null GameData or MineData gives false.
 */
#include "model/map/Location.h"

#include "base/Register.h"
#include "model/alliance/LocationCityData.h"
#include "model/army/Unit.h"
#include "model/heroes/EffectData.h"
#include "model/heroes/EffectItem.h"
#include "model/map/LocationMineData.h"
#include "model/map/LocationStatsData.h"
#include "model/map/LocationTowerData.h"
#include "model/map/MapPos.h"

namespace vantrel {

// Keys are unique only within one type: "g" is TimeFinalized in LocationGameData but GameData in
// Location.
VANTREL_TYPE(LocationWorldData, Object,
    FIELD(LastUnitId, "i"),
    FIELD(Units, "u"))

VANTREL_TYPE(LocationGameData, Object,
    FIELD(Finalized, "f"),
    FIELD(TimeFinalized, "g"),
    FIELD(Revision, "r"),
    FIELD(NormalizationTime, "t"),
    FIELD(MapPos, "m"),
    FIELD(Name, "n"),
    FIELD(OccupantUserId, "o"),
    FIELD(OccupantAllianceId, "c"),
    FIELD(OccupationStartTime, "d"),
    FIELD(MineData, "md"),
    FIELD(TowerData, "td"),
    FIELD(AllianceCityData, "cd"),
    FIELD(WorldData, "wd"),
    FIELD(StatsData, "sd"),
    FIELD(EffectsDuringOccupation, "e"),
    FIELD(EffectData, "ed"))

VANTREL_TYPE(Location, Object,
    PROPERTY(Id, "i"),
    PROPERTY(GameData, "g"))

bool Location::IsDynamicMine() const { return IsMine() && GameData->MineData->DynamicMineData; }

}
