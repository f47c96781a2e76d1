#include "model/map/GetOwnLocationsCmd.h"

#include "base/Dictionary.h"
#include "base/Exception.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/commands/WaitForUser.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/GetGeneralsByUserCmd.h"
#include "model/map/Location.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/LocationTowerData.h"
#include "model/map/LocationWrapper.h"
#include "model/map/NoteCommands.h"
#include "model/map/UserNoteManager.h"
#include "model/player/BuyingWrapper.h"

namespace vantrel {

VANTREL_TYPE(LocationDto, Object,
    FIELD(LocationId, "i"),
    FIELD(GameData, "g"),
    FIELD(Generals, "r"))

VANTREL_TYPE(GetOwnLocationsInput, Object,
    FIELD(LocationIds, "l"))

VANTREL_TYPE(GetOwnLocationsOutput, Object,
    FIELD(Locations, "l"),
    FIELD(UserNotes, "u"))

VANTREL_TYPE(GetLocationPositionInput, Object,
    FIELD(TowerNumber, "n"))

VANTREL_TYPE(GetLocationPositionOutput, Object,
    FIELD(X, "x"),
    FIELD(Y, "y"))

Ref<Location> LocationDto::ToLocation() const {
    auto location = New<Location>();
    location->Id = LocationId;
    location->GameData = GameData;
    return location;
}

GetOwnLocationsFromSegmentCmd::GetOwnLocationsFromSegmentCmd(const List<int64_t>& ids, int32_t segmentId)
    : GameCmd("GetOwnLocations", MakeInput<GetOwnLocationsInput>([&](auto& input) { input.LocationIds = ids; })) {
    Request()->SetSegment(segmentId);
}

void GetOwnLocationsFromSegmentCmd::OnOk(const Ref<GetOwnLocationsOutput>& output) {
    if (output) AppModel::UserNotes().Update(output->UserNotes);
}

GetOwnLocationsCmd::GetOwnLocationsCmd(const List<int64_t>& ids) : WrapperCmd("GetOwnLocationsCmd") {
    if (!ids) throw ArgumentNullException("ids");
    Dto = ids;
}

/// Requests the locations whose ids are in `Dto`. The game server consists of several segments, and each of them stores
/// some of the locations. So each segment gets its own request. OnFetched() continues after all segments have answered.
void GetOwnLocationsCmd::Execute() {
    Notifier.OnStarting();
    FaultDto = nullptr;
    _loadedLocations = List<Ref<LocationDto>>::New();
    const auto idsBySegment = AppModel::LocationNotes().GetLocationIdsBySegment(Dto);
    const bool isNothingRequested = !idsBySegment;
    if (isNothingRequested) return Finish();

    Notifier.OnRequestStart();
    const auto commands = idsBySegment.Select(
        [](const auto& segment) { return New<GetOwnLocationsFromSegmentCmd>(segment.Value, segment.Key); });
    AwaitAll(
        commands,
        [this](const Ref<GetOwnLocationsFromSegmentCmd>& cmd) {
            const auto& output = cmd->Response()->Output();
            if (output && output->Locations) _loadedLocations.AddRange(output->Locations);
        },
        [this] { OnFetched(); });
}

/// Towers can send each other antigen, a resource that only towers have. Each tower stores a history of these
/// transfers. Returns the ids of all senders and receivers in the histories of `locations`. The same id can occur
/// several times.
static List<int64_t> GetAntigenPartnerIds(const List<Ref<Location>>& locations) {
    auto ids = List<int64_t>::New();
    for (const auto& location : locations) {
        const auto tower = location->GameData ? location->GameData->TowerData : nullptr;
        if (!tower || !tower->AntigenTransferHistory) continue;
        for (const auto& transfer : tower->AntigenTransferHistory) {
            ids.Add(transfer->SourceTowerId);
            ids.Add(transfer->TargetTowerId);
        }
    }
    return ids;
}

/// Stores the locations in the player's state, and also the generals who are there. `loaded` and `locations` contain
/// the same locations, but only `loaded` contains the generals.
static void Store(const List<Ref<LocationDto>>& loaded, const List<Ref<Location>>& locations) {
    auto user = WaitForUser();
    user.Locations().UpdateLocations(locations);
    for (const auto& location : loaded) {
        if (!location->Generals) continue;
        user.Generals().UpdateGenerals(location->Generals);
        user.Generals().OnChanged.Enqueue();
    }
    // One of the locations can be the alliance's city. So check again whether the alliance can upgrade the city and its
    // technologies.
    user.Buying().UpdateCityBuyables();
    user.Alliance().City().OnChanged.Enqueue();
}

/// Stores the loaded locations. Then loads the names of the towers that have exchanged antigen with them, because the
/// history of a tower shows these names.
void GetOwnLocationsCmd::OnFetched() {
    const auto locations = _loadedLocations.Select(&LocationDto::ToLocation);
    Store(_loadedLocations, locations);
    HashSet<int64_t> unknownTowerIds;
    AppModel::LocationNotes().GetUnknown(unknownTowerIds, GetAntigenPartnerIds(locations));
    if (!unknownTowerIds) return Finish();
    Await(New<GetLocationNotesCmd>(unknownTowerIds.ToList()), [this](const auto&) { Finish(); });
}

GetLocationPositionCmd::GetLocationPositionCmd(int32_t towerNumber)
    : GameCmd("GetLocationPosition",
              MakeInput<GetLocationPositionInput>([&](auto& input) { input.TowerNumber = towerNumber; })) {}
}
