#include "model/map/RadarCommands.h"

#include "core/AppModel.h"
#include "model/commands/WaitForUser.h"
#include "model/map/GetNotesCmd.h"
#include "model/map/GetOwnLocationsCmd.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/LocationWrapper.h"
#include "model/map/NoteCommands.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/sector/SectorWrapper.h"
#include "net/ServerTimeManager.h"
#include "system/System.h"
#include "system/Threads.h"

namespace vantrel {

/// The radar is a building that finds locations around the player's base. Returns true if its last result is still
/// valid, so that the command succeeds without a request. A result becomes invalid after `UpdateTimeOut`, or when the
/// base moves or the radar gets another level.
bool GetRadarLocationsCmd::OnStarting() {
    const auto user = AppModel::ReadUser();
    _radarLevel = user.Sector().GetRadarLevel();
    const auto& locations = user.Locations();
    const bool hasRadarChanged =
        _radarLevel != locations.CachedRadarLevel || !AreEqual(user.MapPos(), locations.CachedRadarBase);
    _responseFromCache =
        !hasRadarChanged && locations.CachedRadarLocationsIds &&
        AppModel::ServerTime().UtcNow() - locations.RadarLocationsLastUpdate <= LocationWrapper::UpdateTimeOut;
    return _responseFromCache;
}

void GetRadarLocationsCmd::Take(const Ref<MapNotes>& found) {
    auto user = WaitForUser();
    if (found)
        user.Locations().UpdateRadarLocations(_radarLevel, *found);
    else
        user.Locations().RadarLocationLoaded.Enqueue();
}

/// Starts the first step, which loads the locations that the radar has found. Each step starts the next one when the
/// server has answered. The last step is LoadOwnLocations(). The first step runs on another thread, so that the caller
/// doesn't wait for it. If the step throws, RunStep() ends the command with an error.
void GetLocationsCmd::Execute() {
    Notifier.OnStarting();
    Notifier.OnRequestStart();
    FaultDto = nullptr;
    System::Threads().Run([held = Ref(this)] {
        held->RunStep([&] {
            held->Await(New<GetRadarLocationsCmd>(),
                        [&cmd = *held](const Ref<GetRadarLocationsCmd>& radar) { cmd.LoadFreshNotes(*radar); });
        });
    });
}

static List<int64_t> GetFoundIds() {
    const auto ids = AppModel::ReadUser().Locations().CachedRadarLocationsIds;
    return ids ? ids : List<int64_t>::New();
}

/// Loads the public data of the found locations again if the radar's result came from the cache, because this data can
/// be outdated.
void GetLocationsCmd::LoadFreshNotes(const GetRadarLocationsCmd& radar) {
    const auto ids = GetFoundIds();
    if (!radar.ResponseFromCache() || ids.Count() == 0) return LoadOccupants();
    Await(New<GetLocationNotesCmd>(ids), [this](const auto&) { LoadOccupants(); });
}

/// Loads the names of the players who occupy the found locations, except names that are already cached.
void GetLocationsCmd::LoadOccupants() {
    auto occupantIds = List<int64_t>::New();
    for (const int64_t id : GetFoundIds())
        if (const auto note = AppModel::LocationNotes()[id]; note && note->OccupantUserId)
            occupantIds.Add(*note->OccupantUserId);
    const auto cmd = GetNotesCmd::ForUnknown(occupantIds, nullptr);
    const bool areAllCached = !cmd;
    if (areAllCached) return LoadAlliances(occupantIds);
    Await(cmd, [this, occupantIds](const auto&) { LoadAlliances(occupantIds); });
}

/// Loads the names of the alliances to which the occupants of the found locations belong, except names that are already
/// cached.
void GetLocationsCmd::LoadAlliances(const List<int64_t>& occupantIds) {
    auto allianceIds = List<int64_t>::New();
    for (const int64_t id : occupantIds)
        if (const auto note = AppModel::UserNotes()[id]; note && note->AllianceId) allianceIds.Add(*note->AllianceId);
    const auto cmd = GetNotesCmd::ForUnknown(nullptr, allianceIds);
    const bool areAllCached = !cmd;
    if (areAllCached) return LoadOwnLocations();
    Await(cmd, [this](const auto&) { LoadOwnLocations(); });
}

/// The last step of the command. Sets the result, and loads the full data of the found locations that the player
/// occupies. Leaves out mines whose lifetime is over. Dynamic mines have no lifetime, so they are always loaded.
void GetLocationsCmd::LoadOwnLocations() {
    const auto& notes = AppModel::LocationNotes();
    ResultDto = List<Ref<const LocationNote>>::New();
    for (const int64_t id : GetFoundIds())
        if (const auto note = notes[id]) ResultDto.Add(note);

    const auto isExpiredMine = [](const LocationNote& note) {
        return note.IsMine() && !note.IsDynamicMine() && LocationNoteManager::GetLeftMineStopTime(note) < TimeSpan();
    };
    const auto occupiedByPlayer = ResultDto.Where(
        [&](const auto& note) { return note->OccupantUserId == AppModel::UserId() && !isExpiredMine(*note); });
    if (occupiedByPlayer.Count() == 0) return Finish();
    Await(New<GetOwnLocationsCmd>(occupiedByPlayer.Select(&LocationNote::Id)), [this](const auto&) { Finish(); });
}

}
