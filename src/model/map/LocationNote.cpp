#include "model/map/LocationNote.h"

#include <algorithm>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceCityTypes.h"
#include "model/alliance/LocationCityData.h"
#include "model/heroes/EffectData.h"
#include "model/heroes/EffectItem.h"
#include "model/map/Location.h"
#include "model/map/LocationMineData.h"
#include "model/map/LocationTowerData.h"
#include "model/map/MapPos.h"
#include "model/player/Resources.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

VANTREL_TYPE(LocationNoteMineData, Object,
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

VANTREL_TYPE(LocationNoteTowerData, Object,
    FIELD(Level, "l"),
    FIELD(ConsumptionStartTime, "c"),
    FIELD(UpgradeFinishTime, "uf"),
    FIELD(TowerBonusLevel, "x"))

VANTREL_TYPE(LocationNoteCityData, Object,
    FIELD(AllianceId, "i"),
    FIELD(TimeCreated, "c"),
    FIELD(LastDowngradeTime, "d"),
    FIELD(Level, "l"),
    FIELD(InfluenceByTechnologies, "t"),
    FIELD(TournamentFlags, "tf"),
    FIELD(CooloffData, "cd"),
    FIELD(TournamentIdToLeague, "at"),
    FIELD(ActiveSkin, "cs"))

VANTREL_TYPE(LocationNote, Object,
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

namespace {

/// Returns a copy of `cachedNote`, or a new object if `cachedNote` is null. The functions below change the copy,
/// because objects in the cache must not change.
template <class T>
Ref<T> CopyOrCreate(const Ref<T>& cachedNote) {
    return cachedNote ? New<T>(*cachedNote) : New<T>();
}

/// Converts the full data of a mine to its public data, which other players see too. `mine` doesn't contain all public
/// values, so the others are copied from `cachedNote`.
Ref<LocationNoteMineData> MakeNote(const LocationMineData& mine, const Ref<LocationNoteMineData>& cachedNote) {
    auto note = CopyOrCreate(cachedNote);
    note->TypeId = mine.TypeId;
    if (mine.ResourceTypeId) note->ResourceTypeId = mine.ResourceTypeId;
    note->ResourceTotal = mine.ResourceTotal;
    note->MaxArtifactIssueCost = mine.MaxArtifactIssueCost;
    note->TimeFound = mine.TimeFound;
    note->TimeToLiveDays = mine.TimeToLiveDays;
    note->CollectedResourceLimit = mine.CollectedResourceLimit;
    note->CollectionTimeDelayHours = mine.CollectionTimeDelayHours;
    note->AttackersMinimalLevel = mine.AttackersMinimalLevel;
    note->AttackersMaximalLevel = mine.AttackersMaximalLevel;
    if (mine.DynamicMineData) {
        note->FreeFrom = mine.DynamicMineData->FreeFrom;
        note->Resources = mine.DynamicMineData->Resources;
    }
    return note;
}

/// Converts the full data of a tower to its public data, which other players see too. `tower` doesn't contain all
/// public values, so the others are copied from `cachedNote`.
Ref<LocationNoteTowerData> MakeNote(const LocationTowerData& tower, const Ref<LocationNoteTowerData>& cachedNote) {
    auto note = CopyOrCreate(cachedNote);
    note->Level = tower.Level;
    note->ConsumptionStartTime = tower.ConsumptionStartTime;
    note->UpgradeFinishTime = tower.UpgradeFinishTime;
    return note;
}

/// Technologies increase the influence of an alliance's city. Returns the sum of these bonuses. A technology can have a
/// higher level than the city, but only counts up to the city's level.
double GetInfluence(const LocationCityData& city) {
    if (city.Level == 0 || !city.TechnologyData) return 0;
    return city.TechnologyData->Technologies.Sum([&](const auto& technology) {
        const auto type = technology->Type();
        const int32_t effectiveLevel = std::min(technology->Level(), city.Level);
        const auto levelInfo = type ? type->GetLevelInfo(effectiveLevel - 1) : nullptr;  // the first level has index 0
        return levelInfo ? levelInfo->InfluenceBonus : 0;
    });
}

/// Converts the full data of an alliance's city to its public data, which other players see too. `city` doesn't contain
/// all public values, so the others, for example the city's skin, are copied from `cachedNote`.
Ref<LocationNoteCityData> MakeNote(const LocationCityData& city, const Ref<LocationNoteCityData>& cachedNote) {
    auto note = CopyOrCreate(cachedNote);
    note->AllianceId = city.AllianceId;
    note->TimeCreated = city.TimeCreated;
    note->LastDowngradeTime = city.LastDowngradeTime;
    note->Level = city.Level;
    note->InfluenceByTechnologies = GetInfluence(city);
    const auto& tournament = city.TournamentData;
    note->TournamentFlags = tournament ? tournament->TournamentFlags : nullptr;
    note->CooloffData = tournament ? tournament->CooloffData : nullptr;
    return note;
}

}

std::optional<DateTime> LocationNoteMineData::InactivityTime() const {
    if (!FreeFrom) return std::nullopt;
    return FreeFrom->AddHours(Features()->DynamicMines->GetFreeMineInactivityTimeoutHours());
}

std::optional<int32_t> LocationNoteCityData::GetLeagueByTournamentId(int32_t tournamentId) const {
    const auto* league = TournamentIdToLeague ? TournamentIdToLeague.Find(tournamentId) : nullptr;
    return league ? std::optional(*league) : std::nullopt;
}

Ref<AllianceCityFlag> LocationNoteCityData::GetAllianceCityFlag(int64_t locationNoteId, int32_t tournamentId) const {
    if (!TournamentFlags) return nullptr;
    return TournamentFlags.FirstOrDefault([&](const auto& flag) {
        return flag->TournamentId == tournamentId && flag->OwnerCityId == locationNoteId;
    });
}

bool LocationNoteCityData::IsFlagListComplete(int64_t locationNoteId, int32_t tournamentId) const {
    return GetAllianceCityFlag(locationNoteId, tournamentId) || GetLeagueByTournamentId(tournamentId);
}

bool LocationNoteCityData::LacksOwnFlag(std::optional<int32_t> activeTournamentId) const {
    return activeTournamentId && !GetLeagueByTournamentId(*activeTournamentId);
}

bool LocationNote::IsExpiredDynamicMine() const {
    return !HasResourcesInDynamicMine() || MineInfo->IsFinalizedByInactivity(AppModel::ServerTime().UtcNow());
}

/// The client gets the full data only if the player or the alliance holds the location. The full data is newer than the
/// cached public data.
void LocationNote::Update(const Location& location) {
    const auto& data = *location.GameData;
    Id = location.Id;
    Revision = data.Revision;
    MapPos = data.MapPos;
    Name = data.Name;
    if (data.MineData) MineInfo = MakeNote(*data.MineData, MineInfo);
    if (data.TowerData) TowerInfo = MakeNote(*data.TowerData, TowerInfo);
    if (data.AllianceCityData) CityInfo = MakeNote(*data.AllianceCityData, CityInfo);
    if (data.EffectData && data.EffectData->EffectItems)
        EffectItems = LightEffectItem::FromActive(data.EffectData->EffectItems);
    OccupantUserId = data.OccupantUserId;
    OccupantAllianceId = data.OccupantAllianceId;
    OccupationStartTime = data.OccupationStartTime;
}

}
