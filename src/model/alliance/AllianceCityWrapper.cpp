#include "model/alliance/AllianceCityWrapper.h"

#include "core/AppModel.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceCityData.h"
#include "model/alliance/AllianceCityTechnologyWrapper.h"
#include "model/alliance/AllianceCityTypes.h"
#include "model/alliance/AllianceGameData.h"
#include "model/alliance/AllianceLists.h"
#include "model/alliance/AlliancePermissionData.h"
#include "model/alliance/AlliancePermissionWrapper.h"
#include "model/alliance/AllianceResources.h"
#include "model/alliance/AllianceTacticsWrapper.h"
#include "model/alliance/AllianceUserTroopsStats.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/GetAllianceCityCmd.h"
#include "model/alliance/LocationCityData.h"
#include "model/alliance/UserAllianceData.h"
#include "model/army/Troops.h"
#include "model/army/TroopsPayload.h"
#include "model/army/TroopsPowerBuilder.h"
#include "model/army/Unit.h"
#include "model/config/StaticAllianceCityData.h"
#include "model/config/StaticData.h"
#include "model/map/GetNotesCmd.h"
#include "model/map/Location.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/LocationStatsData.h"
#include "model/player/UserGameData.h"
#include "model/player/UserWrapper.h"
#include "net/ServerTimeManager.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

AllianceCityWrapper::~AllianceCityWrapper() = default;

void AllianceCityWrapper::SetUp() {
    _technology = New<AllianceCityTechnologyWrapper>(Owner());
    AddNested(_technology);
}

const AllianceCityTechnologyWrapper& AllianceCityWrapper::Technology() const { return *_technology; }

Ref<AllianceCityData> AllianceCityWrapper::OwnData() const {
    return Alliance() ? Alliance()->GameData->AllianceCityData : nullptr;
}

std::optional<int64_t> AllianceCityWrapper::Id() const { return OwnData() ? OwnData()->AllianceCityId : std::nullopt; }

String AllianceCityWrapper::Name() const { return HasAllianceCity() ? _city->GameData->Name : nullptr; }
Ref<MapPos> AllianceCityWrapper::MapPos() const { return HasAllianceCity() ? _city->GameData->MapPos : nullptr; }

std::optional<DateTime> AllianceCityWrapper::TimeCreated() const {
    const auto city = CityData();
    return city ? std::optional(city->TimeCreated) : std::nullopt;
}
std::optional<DateTime> AllianceCityWrapper::LastDowngradeTime() const {
    const auto city = CityData();
    return city ? city->LastDowngradeTime : std::nullopt;
}
std::optional<DateTime> AllianceCityWrapper::LastTeleportationTime() const {
    const auto city = CityData();
    return city ? city->LastTeleportationTime : std::nullopt;
}
std::optional<DateTime> AllianceCityWrapper::UpgradeStartTime() const {
    const auto city = CityData();
    return city ? city->UpgradeStartTime : std::nullopt;
}
std::optional<DateTime> AllianceCityWrapper::UpgradeFinishTime() const {
    const auto city = CityData();
    return city ? city->UpgradeFinishTime : std::nullopt;
}

double AllianceCityWrapper::Progress() const {
    const auto start = UpgradeStartTime(), finish = UpgradeFinishTime();
    if (!start || !finish || *start == *finish) return 0;
    return (GameData().NormalizationTime - *start).TotalSeconds() / (*finish - *start).TotalSeconds();
}

static bool IsWithinHours(std::optional<DateTime> startTime, double hours) {
    return startTime && (AppModel::ServerTime().UtcNow() - *startTime).TotalHours() < hours;
}

bool AllianceCityWrapper::IsUnderProtection() const {
    return IsWithinHours(TimeCreated(), StaticData::Current()->AllianceCityData->AllianceCityProtectionPeriodHours);
}
bool AllianceCityWrapper::IsUnderDowngradeProtection() const {
    return IsWithinHours(LastDowngradeTime(), StaticData::Current()->AllianceCityData->DowngradeBlockingPeriodHours);
}

std::optional<int32_t> AllianceCityWrapper::ActiveSkinId() const {
    const auto note = HasAllianceCity() ? AppModel::LocationNotes()[_city->Id] : nullptr;
    const auto skin = note && note->CityInfo ? note->CityInfo->ActiveSkin : nullptr;
    if (!skin || (skin->Duration && skin->ActiveFrom + *skin->Duration < GameData().NormalizationTime))
        return std::nullopt;
    return skin->ClientSkinTypeId();
}

Ref<LocationCityData> AllianceCityWrapper::CityData() const {
    const auto& playerData = GameData().AllianceData;
    const auto allianceData = OwnData();
    const bool hasCity = playerData && playerData->AllianceId && allianceData && allianceData->AllianceCityId &&
                         _city && _city->IsAllianceCity();
    return hasCity ? _city->GameData->AllianceCityData : nullptr;
}

int32_t AllianceCityWrapper::Level() const {
    const auto city = CityData();
    return city ? city->Level : 0;
}
int32_t AllianceCityWrapper::HighestLevel() const {
    const auto city = CityData();
    return city ? city->HighestLevel : 0;
}

int32_t AllianceCityWrapper::GetCityInfluenceBonus() const {
    const auto level =
        HasAllianceCity() ? StaticData::Current()->AllianceCityData->GetCityLevelInfo(Level()) : nullptr;
    return level ? level->StaticInfluenceBonus : 0;
}

bool AllianceCityWrapper::IsAllianceCityUpgrading() const {
    const auto city = CityData();
    return city && OwnData()->AllianceCityUpgrading && city->UpgradeStartTime && city->UpgradeFinishTime;
}

Dictionary<int32_t, int32_t> AllianceCityWrapper::EnemyDowngrades() const {
    auto downgrades = Dictionary<int32_t, int32_t>::New();
    if (HasAllianceCity() && OwnData()->EnemyDowngrades)
        for (const auto& downgrade : OwnData()->EnemyDowngrades) downgrades.Add(downgrade.Key, downgrade.Value);
    return downgrades;
}

Ref<AllianceResources> AllianceCityWrapper::Resources() const {
    return HasAllianceCity() && OwnData()->Resources ? OwnData()->Resources->Clone() : New<AllianceResources>();
}

Ref<AllianceCityTournamentData> AllianceCityWrapper::TournamentData() const {
    const auto city = CityData();
    return city ? city->TournamentData : nullptr;
}

Ref<AllianceResourcesHistory> AllianceCityWrapper::ResourcesHistory() const {
    return HasAllianceCity() ? OwnData()->ResourcesHistory : nullptr;
}

List<Ref<Unit>> AllianceCityWrapper::GetUnits() const {
    const auto world = HasAllianceCity() ? _city->GameData->WorldData : nullptr;
    return OrEmpty(world ? world->Units : nullptr);
}

double AllianceCityWrapper::GetDefencePower(int64_t userId, std::optional<int32_t> troopsGroupId) const {
    const auto stats = HasAllianceCity() ? _city->GameData->StatsData : nullptr;
    const auto member = stats && stats->UnitsStats ? stats->UnitsStats.GetValueOrDefault(userId) : nullptr;
    if (!member || !member->DefensivePowerByGroup) return 0;
    return member->DefensivePowerByGroup.Sum([&](const auto& group) {
        return !troopsGroupId || group.Key == *troopsGroupId ? group.Value->Power : 0;
    });
}

template <class T>
static List<Ref<T>> OfTournament(const List<Ref<T>>& items, std::optional<int32_t> tournamentId) {
    if (!items) return List<Ref<T>>::New();
    return items.Where([&](const auto& item) { return tournamentId && item->TournamentId == *tournamentId; });
}

List<Ref<AllianceCityFlag>> AllianceCityWrapper::TournamentFlags() const {
    const auto data = TournamentData();
    return OfTournament(data ? data->TournamentFlags : nullptr,
                        Owner().Alliance().Tactics().GetActiveTournamentPrototypeId());
}

List<Ref<AllianceCityFlagLocation>> AllianceCityWrapper::TournamentFlagsLocations() const {
    const auto data = TournamentData();
    return OfTournament(data ? data->TournamentFlagsLocations : nullptr,
                        Owner().Alliance().Tactics().GetActiveTournamentPrototypeId());
}

bool AllianceCityWrapper::IsAllianceFlagInCity() const {
    return TournamentFlags().Any([id = Owner().Alliance().UserAllianceId()](const auto& flag) {
        return flag->OwnerAllianceId == id;
    });
}

bool AllianceCityWrapper::HasPermission(CityPermissions permissions) const {
    return HasAllianceCity() && (OwnData()->Permissions & permissions) == permissions;
}

bool AllianceCityWrapper::HasCityPermissions(int64_t userId) const {
    return HasAllianceCity() && OwnData()->PermittedUserIds && OwnData()->PermittedUserIds.Contains(userId);
}

bool AllianceCityWrapper::HasCityPermissions() const {
    return HasAllianceCity() && Owner().Alliance().Permissions().HasPermission(AlliancePermissionType::AllianceCity);
}

void AllianceCityWrapper::Initialize(const Ref<vantrel::Alliance>& alliance) {
    BaseAllianceWrapper::Initialize(alliance);
    OnChanged.Enqueue();
}

/// Removes the city from the client's data after the player has left the alliance, or after the alliance was deleted.
void AllianceCityWrapper::Clear() {
    const auto alliance = Alliance();  // Clear() sets Alliance() to null
    BaseAllianceWrapper::Clear();
    if (!_city) return;
    // A deleted alliance also loses its city, so the map must not show the city any more. If the player has only left
    // the alliance, the city stays on the map.
    const auto deletionTime =
        alliance && alliance->GameData->DeletionInProgress ? alliance->GameData->DeletionTime : std::nullopt;
    if (deletionTime && *deletionTime <= AppModel::ServerTime().UtcNow())
        AppModel::LocationNotes().FinalizeLocation(_city->Id);
    _city = nullptr;
    _technology->SetCity(nullptr);
    OnChanged.Enqueue();
}

void AllianceCityWrapper::Refresh() {
    const auto allianceData = OwnData();
    const bool isUpToDate = _city && _loadedChangeCount == _changeCount;
    if (isUpToDate || !allianceData || !allianceData->AllianceCityId) return;
    if (Owner().Alliance().IsActive()) Fetch();
}

void AllianceCityWrapper::LoadCity() {
    ++_changeCount;
    Fetch();
}

/// Requests the city from the server. Does nothing if the alliance has no city, if a request is already running, or if
/// the last request has failed a short time ago. Refresh() tries again later.
void AllianceCityWrapper::Fetch() {
    const auto allianceData = OwnData();
    const auto& playerData = GameData().AllianceData;
    if (!allianceData || !allianceData->AllianceCityId || !playerData || !playerData->AllianceId) return;
    if (!_load->CanSend()) return;
    // The request must go to the segment of the game server that stores the city. The city's public data contains this
    // segment. If this data isn't loaded yet, Refresh() tries again later.
    const auto cityNote = AppModel::LocationNotes()[*allianceData->AllianceCityId];
    if (!cityNote) return;
    const auto cmd = New<GetAllianceCityCmd>(*playerData->AllianceId, Revision(), cityNote->SegmentId);
    // The city can change again while this request is running, and the answer may lack this change. So remember how
    // many changes were known before the request. If there are more changes later, Refresh() loads the city again.
    _load->Send(cmd->SwitchNotifierToSyncMode()->IfOk([self = Ref(this), changeCount = _changeCount.load()] {
        self->_loadedChangeCount = changeCount;
        if (!self->_city) self->_load->Fail();  // the answer had no city, so pause before the next request
    }));
}

/// Also updates what depends on the city: the map, the technologies and the statistics of the troops in it.
void AllianceCityWrapper::UpdateCity(const Ref<Location>& city) {
    const auto allianceData = OwnData();
    if (!allianceData || allianceData->AllianceCityId != city->Id)
        return;  // the player has joined another alliance meanwhile
    // If the client already knows this city, replace only its data, so that references to the object stay valid.
    if (_city && _city->Id == city->Id)
        _city->GameData = city->GameData;
    else
        _city = city;
    AppModel::LocationNotes().Update(*_city);  // the position or the level may have changed
    _technology->SetCity(_city);
    CalculateTroopsStats();
    OnChanged.Enqueue();
}

int64_t AllianceCityWrapper::Revision() const { return HasAllianceCity() ? _city->GameData->Revision : 0; }

void AllianceCityWrapper::SetRevision(int64_t revision) {
    if (HasAllianceCity()) _city->GameData->Revision = revision;
}

void AllianceCityWrapper::SetName(const String& name) {
    if (HasAllianceCity()) _city->GameData->Name = name;
}

void AllianceCityWrapper::SetCityPermission(int64_t userId, bool isPermitted) {
    if (!HasAllianceCity()) return;
    auto& ids = OwnData()->PermittedUserIds;
    if (!ids) ids = List<int64_t>::New();
    if (!isPermitted)
        ids.Remove(userId);
    else if (!ids.Contains(userId))
        ids.Add(userId);
}

/// Calculates how strong the troops of each member in the alliance's city are.
void AllianceCityWrapper::CalculateTroopsStats() {
    // GetUnits() also returns the units that are still on their way to the city. Leave them out.
    const auto stationedUnits =
        GetUnits().Where([](const auto& unit) { return unit->TargetIsLocation() && unit->StateInTargetSector; });
    auto troopsByOwner = Dictionary<int64_t, Ref<Troops>>::New();
    for (const auto& unit : stationedUnits) {
        if (!unit->TroopsPayload || !unit->TroopsPayload->Troops) continue;
        auto& ownerTroops = troopsByOwner.GetOrAdd(unit->OwnerUserId);
        if (!ownerTroops) ownerTroops = New<Troops>();
        ownerTroops->AddTroops(*unit->TroopsPayload->Troops);
    }
    _troopsStats = Dictionary<int64_t, Ref<AllianceUserTroopsStats>>::New();
    for (const auto& [ownerId, ownerTroops] : troopsByOwner)
        _troopsStats.Set(ownerId, TroopsPowerBuilder::CalcTroopsPowerByGroup(*ownerTroops));
}

/// Creates the data of a new city on the client, so that the player sees the city before the server sends its data.
void AllianceCityWrapper::Created(int64_t cityId, const String& name, const Ref<vantrel::MapPos>& pos) {
    if (!Owner().Alliance().HasAlliance()) return;
    const auto configuration = StaticData::Current()->AllianceCityData;
    const DateTime now = AppModel::ServerTime().UtcNow();
    auto allianceData = New<AllianceCityData>();
    allianceData->AllianceCityId = cityId;
    Alliance()->GameData->AllianceCityData = allianceData;

    auto cityData = New<LocationCityData>();
    cityData->AllianceId = GameData().AllianceData->AllianceId;
    cityData->TimeCreated = now;
    cityData->Level = cityData->HighestLevel = configuration->DefaultCityLevel;
    cityData->TechnologyData = New<CityTechnologyData>();
    auto city = New<Location>();
    city->Id = cityId;
    city->GameData = New<LocationGameData>();
    city->GameData->NormalizationTime = now;
    city->GameData->MapPos = pos;
    city->GameData->Name = name.IsNull() ? LocalizedText::TextOf(configuration->DefaultName) : name;
    city->GameData->OccupantAllianceId = cityData->AllianceId;
    city->GameData->AllianceCityData = cityData;
    UpdateCity(city);
    // Load the city's public data now. It contains the segment of the game server that stores the city, and Fetch()
    // can't send its request without it.
    const auto noUsers = List<int64_t>::New(), noAlliances = List<int64_t>::New();
    if (!AppModel::LocationNotes().Contains(cityId))
        New<GetNotesCmd>(noUsers, noAlliances, List<int64_t>{cityId})->DisableErrorPopup()->Execute();
}

/// Stores the new position of the city after a member has moved it, also in the public data that the map shows.
void AllianceCityWrapper::Teleported(const Ref<vantrel::MapPos>& pos, DateTime time) {
    const auto city = CityData();
    if (!city) return;
    city->LastTeleportationTime = time;
    _city->GameData->MapPos = pos;
    AppModel::LocationNotes().Update(_city->Id, [&](LocationNote& note) { note.MapPos = pos; });
    OnChanged.Enqueue();
}

/// Stores that the city is being upgraded, and the times when the upgrade starts and ends.
void AllianceCityWrapper::UpgradeStarted(DateTime start, DateTime finish) {
    const auto city = CityData();
    if (!city) return;
    city->UpgradeStartTime = start;
    city->UpgradeFinishTime = finish;
    OwnData()->AllianceCityUpgrading = true;
    OnChanged.Enqueue();
}

/// Sets the level of the city, and stores that no upgrade is in progress.
static void EndUpgrade(LocationCityData& city, AllianceCityData& allianceData, int32_t level) {
    city.Level = level;
    city.UpgradeStartTime = city.UpgradeFinishTime = std::nullopt;
    allianceData.AllianceCityUpgrading = false;
}

/// Stores the new level of the city after an upgrade. Before some upgrades, the alliance must downgrade cities of
/// enemies. When the city reaches a level for the first time, the count of these downgrades starts at 0 again. The
/// count stays if the city only regains a level that it had lost.
void AllianceCityWrapper::UpgradeFinished(int32_t level) {
    const auto city = CityData();
    if (!city) return;
    EndUpgrade(*city, *OwnData(), level);
    if (city->HighestLevel < level) {
        city->HighestLevel = level;
        OwnData()->EnemyDowngrades = Dictionary<int32_t, int32_t>::New();
    }
    OnChanged.Enqueue();
}

void AllianceCityWrapper::UpgradeInterrupted(int32_t level, const AllianceResources& resources) {
    const auto city = CityData();
    if (!city) return;
    EndUpgrade(*city, *OwnData(), level);
    if (const auto entry = OwnData()->AddResources(resources)) entry->LogCityCancelUpgrade(level + 1);
}

/// Stores the lower level of the city after an enemy has downgraded it. The alliance gets `resources` back, which are a
/// part of the price of the lost level.
void AllianceCityWrapper::Downgraded(int32_t level, DateTime time, const AllianceResources& resources) {
    const auto city = CityData();
    if (!city) return;
    const int32_t lostLevel = city->Level;
    if (const auto entry = OwnData()->AddResources(resources)) entry->LogCityDowngrading(lostLevel);
    city->Level = level;
    city->LastDowngradeTime = time;
    AppModel::LocationNotes().Update(_city->Id, [&](LocationNote& note) {
        if (note.CityInfo) note.CityInfo->Level = level;
    });
    OnChanged.Enqueue();
}

void AllianceCityWrapper::ResourcesChanged(const Ref<AllianceResources>& resources) {
    if (!HasAllianceCity()) return;
    OwnData()->Resources = resources;
    OnChanged.Enqueue();
}

void AllianceCityWrapper::EnemyDowngraded(int32_t newLevel) {
    if (!HasAllianceCity()) return;
    auto& downgrades = OwnData()->EnemyDowngrades;
    if (!downgrades) downgrades = Dictionary<int32_t, int32_t>::New();
    ++downgrades.GetOrAdd(newLevel);
    OnChanged.Enqueue();
}

}
