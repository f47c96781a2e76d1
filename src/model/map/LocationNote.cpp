#include "model/map/LocationNote.h"

#include "base/Register.h"
#include "model/alliance/LocationCityData.h"
#include "model/heroes/EffectItem.h"
#include "model/map/MapPos.h"
#include "model/player/Resources.h"

namespace vantrel {

VANTREL_TYPE(LocationNoteMineData, Object, "Assets.Core.Model.Gameplay.Maps.LocationNoteMineData",
    FIELD(TypeId, "t"),
    FIELD(ResourceTypeId, "e"),
    FIELD(ResourceTotal, "r"),
    FIELD(MaxArtifactIssueCost, "m"),
    FIELD(TimeFound, "f"),
    FIELD(TimeToLiveDays, "l"),
    FIELD(DateFinalized, "c"),
    FIELD(CollectedResourceLimit, "b"),
    FIELD(CollectionTimeDelayHours, "d"),
    FIELD(AttackersMinimalLevel, "n"),
    FIELD(AttackersMaximalLevel, "x"),
    FIELD(FreeFrom, "df"),
    FIELD(Resources, "dr"))

VANTREL_TYPE(LocationNoteTowerData, Object, "Assets.Core.Model.Gameplay.Maps.LocationNoteTowerData",
    FIELD(Level, "l"),
    FIELD(ConsumptionStartTime, "c"),
    FIELD(UpgradeFinishTime, "uf"),
    FIELD(TowerBonusLevel, "x"))

VANTREL_TYPE(LocationNoteCityData, Object, "Assets.Core.Model.Gameplay.Maps.LocationNoteCityData",
    FIELD(AllianceId, "i"),
    FIELD(TimeCreated, "c"),
    FIELD(LastDowngradeTime, "d"),
    FIELD(Level, "l"),
    FIELD(InfluenceByTechnologies, "t"),
    FIELD(TournamentFlags, "tf"),
    FIELD(CooloffData, "cd"),
    FIELD(TournamentIdToLeague, "at"),
    FIELD(ActiveSkin, "cs"))

VANTREL_TYPE(LocationNote, Object, "Assets.Core.Model.Gameplay.Maps.LocationNote",
    FIELD(Id, "i"),
    FIELD(SegmentId, "g"),
    FIELD(Hash, "h"),
    FIELD(Revision, "v"),
    FIELD(MapPos, "m"),
    FIELD(Name, "a"),
    FIELD(OccupantUserId, "o"),
    FIELD(OccupantAllianceId, "c"),
    FIELD(OccupationStartTime, "d"),
    FIELD(Finalized, "f"),
    FIELD(MineInfo, "n"),
    FIELD(TowerInfo, "t"),
    FIELD(CityInfo, "l"),
    FIELD(EffectItems, "el"))

}
