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

bool GetRadarLocationsCmd::OnStarting() {
    const auto user = AppModel::ReadUserOrUseCurrent();
    _radarLevel = user.Sector().GetRadarLevel();
    const auto& locations = user.Locations();
    _responseFromCache =
        _radarLevel == locations.CachedRadarLevel && AreEqual(user.MapPos(), locations.CachedRadarBase) &&
        locations.CachedRadarLocationsIds &&
        AppModel::ServerTime().UtcNow() - locations.RadarLocationsLastUpdate <= LocationWrapperReadOnly::UpdateTimeOut;
    return _responseFromCache;
}

void GetRadarLocationsCmd::Take(const Ref<MapNotes>& found) {
    auto user = WaitForUser();
    if (found)
        user.Locations().UpdateRadarLocations(_radarLevel, *found);
    else
        user.Locations().RadarLocationLoaded.Enqueue();
}

void GetLocationsCmd::Execute() {
    Notifier.OnStarting();
    Notifier.OnRequestStart();
    FaultDto = nullptr;
    System::Threads().Run([held = Ref(this)] {
        held->RunStep([&] {
            held->Await(New<GetRadarLocationsCmd>(),
                        [&cmd = *held](const Ref<GetRadarLocationsCmd>& radar) { cmd.GetFreshNotes(*radar); });
        });
    });
}

static List<int64_t> GetFoundIds() {
    const auto ids = AppModel::ReadUserOrUseCurrent().Locations().CachedRadarLocationsIds;
    return ids ? ids : List<int64_t>::New();
}

void GetLocationsCmd::GetFreshNotes(const GetRadarLocationsCmd& radar) {
    const auto ids = GetFoundIds();
    if (!radar.ResponseFromCache() || ids.Count() == 0) return GetHolders();
    Await(New<GetLocationNotesCmd>(ids), [this](const auto&) { GetHolders(); });
}

void GetLocationsCmd::GetHolders() {
    auto holders = List<int64_t>::New();
    for (const int64_t id : GetFoundIds())
        if (const auto note = AppModel::LocationNotes()[id]; note && note->OccupantUserId)
            holders.Add(*note->OccupantUserId);
    const auto cmd = GetNotesCmd::ForUnknown(holders, nullptr);
    if (!cmd) return GetAlliances(holders);
    Await(cmd, [this, holders](const auto&) { GetAlliances(holders); });
}

void GetLocationsCmd::GetAlliances(const List<int64_t>& holderIds) {
    auto alliances = List<int64_t>::New();
    for (const int64_t id : holderIds)
        if (const auto note = AppModel::UserNotes()[id]; note && note->AllianceId) alliances.Add(*note->AllianceId);
    const auto cmd = GetNotesCmd::ForUnknown(nullptr, alliances);
    if (!cmd) return GetOwnLocations();
    Await(cmd, [this](const auto&) { GetOwnLocations(); });
}

void GetLocationsCmd::GetOwnLocations() {
    const auto& notes = AppModel::LocationNotes();
    ResultDto = List<Ref<const LocationNote>>::New();
    for (const int64_t id : GetFoundIds())
        if (const auto note = notes[id]) ResultDto.Add(note);

    const auto isExpiredMine = [](const LocationNote& note) {
        return note.IsMine() && !note.IsDynamicMine() && LocationNoteManager::GetLeftMineStopTime(note) < TimeSpan();
    };
    const auto own = ResultDto.Where([&](const auto& note) {
        return note->OccupantUserId == AppModel::UserId() && !isExpiredMine(*note);
    });
    if (own.Count() == 0) return Finish();
    Await(New<GetOwnLocationsCmd>(own.Select(&LocationNote::Id)), [this](const auto&) { Finish(); });
}

}
